import { accountRequests as wire } from '#account/wire.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { type ListedProfile, readListedProfile } from '#data/listed_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';

const MOST = 20;

/** People whom the person may want to know. Without an answer there are none. */
export class RecommendedUsers {
  private readonly scope = new Scope();
  private readonly found = this.scope.own(new ValueHolder<readonly ListedProfile[]>([]));

  readonly users: ReadonlySignal<readonly ListedProfile[]> = this.found;

  constructor(private readonly gateway: Pick<Gateway, 'request'>) {}

  async start(): Promise<void> {
    const page = { path: wire.suggestedPath, position: 0, size: MOST, readItem: readListedProfile };
    const { signal } = this.scope;
    const answer = await requestPageWithSize(this.gateway, { ...page, signal }).catch(() => null);
    if (answer && !this.scope.released) this.found.value = answer.items;
  }

  release(): void {
    this.scope.release();
  }
}
