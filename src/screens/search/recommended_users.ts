import { accountRequests as wire } from '#account/wire.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { type ListedProfile, readListedProfile } from '#data/people/listed_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';

const MAX_USERS = 20;

/** Suggested people below the search field; empty when the request fails. */
export class RecommendedUsers {
  private readonly scope = new Scope();
  private readonly usersHolder = this.scope.own(new ValueHolder<readonly ListedProfile[]>([]));

  readonly users: ReadonlySignal<readonly ListedProfile[]> = this.usersHolder;

  constructor(private readonly gateway: Pick<Gateway, 'request'>) {}

  async start(): Promise<void> {
    const page = { path: wire.suggestedPath, position: 0, size: MAX_USERS, readItem: readListedProfile };
    const { signal } = this.scope;
    const answer = await requestPageWithSize(this.gateway, { ...page, signal }).catch(() => null);
    if (answer && !this.scope.released) this.usersHolder.value = answer.items;
  }

  release(): void {
    this.scope.release();
  }
}
