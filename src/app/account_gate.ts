import { computed, type ReadonlySignal } from '@preact/signals-core';
import { type HolderScope, KeyedHolderScope } from '#core/holder_scope.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';

/**
 * Opens the holders of the signed-in person. Loads their code only at the sign-in, so that a newcomer's first
 * page does not wait for it.
 */
export class AccountGate {
  private readonly scope = new Scope();
  private readonly accounts = new ValueHolder<KeyedHolderScope<string> | undefined>(undefined);
  private opening: Promise<void> | undefined;

  /** The holders of the person who is signed in now. */
  readonly present: ReadonlySignal<HolderScope | undefined> = computed(
    () => this.accounts.value?.current.value,
  );

  constructor(private readonly holders: HolderScope) {}

  open(): Promise<void> {
    this.opening ??= this.provide();
    return this.opening;
  }

  release(): void {
    this.scope.release();
  }

  private async provide(): Promise<void> {
    const load = () => import('./account_holders.ts');
    const { signal } = this.scope;
    const { provideAccountHolders } = await retryLoad(load, {
      pauseMs: 1000,
      signal,
    });
    provideAccountHolders(this.holders);
    this.accounts.value = this.holders.get(KeyedHolderScope<string>);
  }
}
