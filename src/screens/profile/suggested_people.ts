/*
 * Loads suggested people in batches and keeps which of them are selected. Both results are
 * published as read-only signals over private holders, so changes go through loadUserBatch and
 * choose. Each load begins a new turn in LatestOnly, and an answer is used only if its turn is
 * still the current one.
 */
import { accountRequests as wire } from '#account/wire.ts';
import { LatestOnly } from '#core/latest_only.ts';
import { END_OF_LIST } from '#core/paged_list.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import { type ListedProfile, readListedProfile } from '#data/people/listed_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';

const BATCH_SIZE = 9;

/**
 * The people exist only in the ready state and the error only in the failed one, so a reader has
 * to check kind first.
 */
type UserBatch =
  | { readonly kind: 'loading' }
  | { readonly kind: 'ready'; readonly people: readonly ListedProfile[] }
  | { readonly kind: 'failed'; readonly error: unknown };

/** Suggests people to follow, a batch at a time. */
export class SuggestedPeople {
  private readonly loads = new LatestOnly();
  private readonly batchHolder = new ValueHolder<UserBatch>({ kind: 'loading' });
  private readonly chosenHolder = new ValueHolder<readonly UserId[]>([]);
  /**
   * Where the next request starts. It moves only after a successful load, so loading again after a
   * failure asks for the same batch.
   */
  private position = 0;

  readonly batch: ReadonlySignal<UserBatch> = this.batchHolder;
  /** Ids of the selected people, in the order of selection. */
  readonly chosen: ReadonlySignal<readonly UserId[]> = this.chosenHolder;

  constructor(private readonly gateway: Gateway) {}

  start(): void {
    void this.loadUserBatch();
  }

  /** Loads the next batch, after the last one the first again, and clears the selection. */
  async loadUserBatch(): Promise<void> {
    const { position } = this;
    const turn = this.loads.begin();
    // Cleared before the request, so that no id stays selected for a person who is no longer on
    // show.
    this.chosenHolder.value = [];
    this.batchHolder.value = { kind: 'loading' };
    const page = { path: wire.suggestedPath, position, size: BATCH_SIZE, readItem: readListedProfile };
    try {
      const { items, next } = await requestPageWithSize(this.gateway, { ...page, signal: turn.signal });
      // An outdated answer must change neither the position nor the batch, as a newer load has
      // already taken over both.
      if (!turn.current) return;
      this.position = next === END_OF_LIST ? 0 : next;
      this.batchHolder.value = { kind: 'ready', people: items };
    } catch (error) {
      if (turn.current) this.batchHolder.value = { kind: 'failed', error };
    }
  }

  choose(userId: UserId, chosen: boolean): void {
    // The id is removed first in both cases, so choosing someone twice leaves no duplicate but
    // moves them to the end: 1, 2 with 1 chosen again becomes 2, 1.
    this.chosenHolder.update((ids) => [...ids.filter((id) => id !== userId), ...(chosen ? [userId] : [])]);
  }

  release(): void {
    this.loads.release();
    this.batchHolder.release();
    this.chosenHolder.release();
  }
}
