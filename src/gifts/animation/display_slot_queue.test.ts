/*
 * Checks the order in which the queue gives out effects, without a player: the tests call
 * `entryFinished` themselves where playback would end. Repeats, failures, waiting limits, camera
 * effects and the release are covered as well.
 */
import { expect, test, vi } from 'vitest';
import { EffectKind, readMediaRef } from '#data/media_ref.ts';
import { DisplaySlotQueue, type TimedEntry } from './display_slot_queue.ts';

const entry = (
  name: string,
  priority: number,
  { repeats = 1, kind = EffectKind.movie as EffectKind } = {},
) => {
  const effect = { kind, media: readMediaRef(name)! };
  return { effect, priority, repeats, displayMs: 1, timeoutMs: 1 } satisfies TimedEntry;
};

/** Plays the whole queue and returns the names in order. */
function playAll(queue: DisplaySlotQueue, during: Record<string, TimedEntry> = {}): string[] {
  const shown: string[] = [];
  for (let now = queue.current.value; now; now = queue.current.value) {
    const { address } = now.effect.media;
    shown.push(address);
    const next = during[address];
    // Used once, or each repeat of `a` would bring in another `c`.
    delete during[address];
    if (next) queue.insertItemSorted(next);
    queue.entryFinished();
  }
  return shown;
}

test('shows the first entry at once, then the highest priority, and equal ones in order of arrival', () => {
  const queue = new DisplaySlotQueue();
  for (const [name, priority] of [
    ['a', 3],
    ['b', 5],
    ['c', 9],
    ['d', 5],
  ] as const) {
    queue.insertItemSorted(entry(name, priority));
  }
  // `a` finds the queue empty and starts at once despite its low priority. Then `c` goes first
  // with 9, and `b` comes before `d` because it arrived earlier with the same 5.
  expect(playAll(queue)).toEqual(['a', 'c', 'b', 'd']);
});

test('repeats play in a row, unless an entry of higher priority arrives', () => {
  const queue = new DisplaySlotQueue();
  queue.insertItemSorted(entry('a', 1, { repeats: 3 }));
  queue.insertItemSorted(entry('b', 1));
  // `c` arrives during the first showing of `a`, with priority 2 against 1. `a` goes back behind
  // `b`, which was already waiting at the same priority, and plays its two remaining times at the
  // end.
  expect(playAll(queue, { a: entry('c', 2) })).toEqual(['a', 'c', 'b', 'a', 'a']);
});

test('an entry that failed is not repeated', () => {
  const queue = new DisplaySlotQueue();
  queue.insertItemSorted(entry('a', 1, { repeats: 3 }));
  queue.insertItemSorted(entry('b', 1));
  queue.entryFinished(false);
  expect(playAll(queue)).toEqual(['b']);
});

test('an entry that has waited too long is dropped', () => {
  vi.useFakeTimers();
  const queue = new DisplaySlotQueue();
  for (const name of ['a', 'b']) queue.insertItemSorted({ ...entry(name, 1), maxWaitMs: 1000 });
  // `a` is already playing, so only `b` is waiting, and it passes its limit of 1000 ms by one.
  vi.advanceTimersByTime(1001);
  queue.insertItemSorted({ ...entry('c', 1), maxWaitMs: 1000 });
  expect(playAll(queue)).toEqual(['a', 'c']);
  vi.useRealTimers();
});

test("skips effects for the host's camera, and everything after the release", () => {
  const queue = new DisplaySlotQueue();
  for (const kind of [EffectKind.sticker, EffectKind.mask, EffectKind.filter]) {
    queue.insertItemSorted(entry('a', 1, { kind }));
  }
  expect(queue.current.value).toBeNull();
  queue.release();
  queue.insertItemSorted(entry('b', 1));
  queue.entryFinished();
  expect(queue.current.value).toBeNull();
});
