/*
 * Leads from finding a host to a scope of holders, and shows each stage in one signal. `start`
 * runs `open` without waiting; `open` awaits the host, calls `enter` and puts the result in its
 * own scope, so that `release` also ends the room's holders.
 */
import type { HolderScope } from '#core/holder_scope.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserProfile } from '#data/people/user_profile.ts';

type Entrance =
  | { readonly kind: 'opening' }
  | { readonly kind: 'inside'; readonly holders: HolderScope }
  | { readonly kind: 'failed'; readonly error: unknown };

/** Enters a room: finds its host, then creates the room's holders. Can be retried after a failure. */
export class RoomEntrance {
  private readonly scope = new Scope();
  private readonly entranceHolder = new ValueHolder<Entrance>({ kind: 'opening' });

  readonly entrance: ReadonlySignal<Entrance> = this.entranceHolder;

  constructor(
    /** Finds the room's host. */
    private readonly findHost: () => Promise<UserProfile>,
    private readonly enter: (host: UserProfile) => HolderScope,
  ) {}

  start(): void {
    void this.open();
  }

  async open(): Promise<void> {
    // Set again for a retry, which replaces the earlier failure.
    this.entranceHolder.value = { kind: 'opening' };
    try {
      const host = await this.findHost();
      // The entrance may be released while the host is looked up. Holders made after that would
      // have no one to release them.
      if (!this.scope.released) {
        this.entranceHolder.value = { kind: 'inside', holders: this.scope.own(this.enter(host)) };
      }
    } catch (error) {
      // Also takes an error thrown by `enter`.
      this.entranceHolder.value = { kind: 'failed', error };
    }
  }

  release(): void {
    this.scope.release();
    this.entranceHolder.release();
  }
}
