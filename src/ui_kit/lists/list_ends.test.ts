/*
 * Drives a ListEnds by hand, with pulls, releases and calls near the end, and checks the phases,
 * the offset and the calls that reach its source. Most sources are stubs with a fixed state, so
 * the outcome of a load alone decides what happens; the last test takes a real PagedList. None of
 * the tests calls `start`, so nothing loads or refreshes by itself. Time is faked, and each
 * ListEnds is released at the end of its test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { END_OF_LIST, LoadOutcome, PagedList } from '#core/paged_list.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { ListEnds } from './list_ends.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The state stays the same whatever the loads answer. It holds no error, so a failure here changes
 * only the phase.
 */
function listOf(outcomes: { refresh?: LoadOutcome; more?: LoadOutcome }, next = 20) {
  const refresh = vi.fn(async () => outcomes.refresh ?? LoadOutcome.success);
  const loadMore = vi.fn(async () => outcomes.more ?? LoadOutcome.success);
  const state = new ValueHolder({ items: [1], next, loaded: true });
  const ends = new ListEnds(
    { state, refresh, loadMore },
    { refreshDistance: 100, refreshFirst: false, looks: new ValueHolder(1) },
  );
  return { ends, refresh, loadMore };
}

// The last column is how long the result stays before the list settles; with `nothing` it settles
// at once.
test.each([
  ['success', LoadOutcome.success, 'success', 200],
  ['nothing more is a success too', LoadOutcome.noMore, 'success', 200],
  ['a failure stays long enough to be read', LoadOutcome.failure, 'failure', 1200],
  ['nothing happened: no sign', LoadOutcome.nothing, 'rest', 0],
])('the result shown after a pull: %s', async (_, outcome, phase, ms) => {
  const { ends } = listOf({ refresh: outcome });
  ends.pull(120);
  expect(ends.refreshPhase.value).toBe('ready');
  ends.letGo();
  expect(ends.refreshPhase.value).toBe('refreshing');
  // Moving the clock by 0 lets the promises of the load finish, but not yet the timer that takes
  // the result away.
  await vi.advanceTimersByTimeAsync(0);
  expect(ends.refreshPhase.value).toBe(phase);
  await vi.advanceTimersByTimeAsync(ms);
  expect([ends.refreshPhase.value, ends.offset.value]).toEqual(['rest', 0]);
  ends.release();
});

test('a short pull refreshes nothing', () => {
  const { ends, refresh } = listOf({});
  // One pixel short of `refreshDistance`, so the phase is still `pulling` and letting go only
  // settles.
  ends.pull(99);
  ends.letGo();
  expect(refresh).not.toHaveBeenCalled();
  expect(ends.offset.value).toBe(0);
  ends.release();
});

test('after a failure, more is loaded only on request', async () => {
  const { ends, loadMore } = listOf({ more: LoadOutcome.failure });
  ends.nearEnd();
  // The first call has already set the phase to `loading`, so this one does nothing.
  ends.nearEnd();
  await vi.advanceTimersByTimeAsync(0);
  expect(ends.morePhase.value).toBe('failure');
  ends.nearEnd();
  expect(loadMore).toHaveBeenCalledOnce();
  // `nearEnd` acts only at `rest`, while `loadMore` is held back only by a running load. It
  // reaches the source before its first await, so the count is right at once.
  void ends.loadMore();
  expect(loadMore).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(0);
  ends.release();
});

test('a failure is told once, to whoever still looks at the list', async () => {
  const state = new ValueHolder({ items: [1], next: 20, loaded: true, error: 'no network' });
  const [looks, onFailure] = [new ValueHolder(1), vi.fn()];
  const loadMore = async () => LoadOutcome.failure;
  const ends = new ListEnds(
    { state, loadMore },
    { refreshDistance: 100, refreshFirst: false, looks, onFailure },
  );
  // The second call returns at once because the first is loading, so the two make one failure.
  await Promise.all([ends.loadMore(), ends.loadMore()]);
  const leaving = ends.loadMore();
  // Whether somebody looks is asked after the load, not when it begins, so this third failure
  // stays untold.
  looks.value = 0;
  await leaving;
  expect(onFailure).toHaveBeenCalledExactlyOnceWith('no network');
  ends.release();
});

test('a complete list loads nothing more', () => {
  const { ends, loadMore } = listOf({}, END_OF_LIST);
  ends.nearEnd();
  expect(loadMore).not.toHaveBeenCalled();
  ends.release();
});

test('after several pages without new items, loading pauses until the end is near again', async () => {
  const load = vi.fn(async (at: number) => ({ items: [1], next: at + 1 }));
  const list = new PagedList({ load, keyOf: (item) => item });
  await list.refresh();
  const ends = new ListEnds(list, {
    refreshDistance: 100,
    refreshFirst: false,
    looks: new ValueHolder(1),
  });
  ends.nearEnd();
  await vi.advanceTimersByTimeAsync(60_000);
  // One call for the refresh and six for a single `nearEnd`, each with the known item 1. A minute
  // later there are still no more.
  expect(load).toHaveBeenCalledTimes(7);
  ends.nearEnd();
  expect(load).toHaveBeenCalledTimes(8);
  ends.release();
  list.release();
});
