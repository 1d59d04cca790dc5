import { accountRequests as wire } from '#account/wire.ts';
import { latestOnly } from '#core/latest_only.ts';
import { END_OF_LIST } from '#core/paged_list.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { type ListedProfile, readListedProfile } from '#data/listed_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';

const BATCH_SIZE = 9;

type UserBatch =
  | { readonly kind: 'loading' }
  | { readonly kind: 'ready'; readonly people: readonly ListedProfile[] }
  | { readonly kind: 'failed'; readonly error: unknown };

/** Suggests people, a few at a time, for the person to choose from. */
export class SuggestedPeople {
  private readonly loads = latestOnly();
  private readonly current = new ValueHolder<UserBatch>({ kind: 'loading' });
  private readonly picked = new ValueHolder<readonly string[]>([]);
  private position = 0;

  readonly batch: ReadonlySignal<UserBatch> = this.current;
  /** The ids of those who are chosen, in the order of choosing. */
  readonly chosen: ReadonlySignal<readonly string[]> = this.picked;

  constructor(private readonly gateway: Pick<Gateway, 'request'>) {}

  start(): void {
    void this.loadUserBatch();
  }

  /** Other people, after the last ones the first again. Nobody is chosen then. */
  async loadUserBatch(): Promise<void> {
    const { position } = this;
    const turn = this.loads.begin();
    this.picked.value = [];
    this.current.value = { kind: 'loading' };
    const page = { path: wire.suggestedPath, position, size: BATCH_SIZE, readItem: readListedProfile };
    try {
      const { items, next } = await requestPageWithSize(this.gateway, { ...page, signal: turn.signal });
      if (!turn.current) return;
      this.position = next === END_OF_LIST ? 0 : next;
      this.current.value = { kind: 'ready', people: items };
    } catch (error) {
      if (turn.current) this.current.value = { kind: 'failed', error };
    }
  }

  choose(userId: string, chosen: boolean): void {
    this.picked.update((ids) => [...ids.filter((id) => id !== userId), ...(chosen ? [userId] : [])]);
  }

  release(): void {
    this.loads.release();
    this.current.release();
    this.picked.release();
  }
}
