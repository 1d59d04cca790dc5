import { expect, test } from 'vitest';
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

/** What is shown until nothing waits any longer. */
function playAll(queue: DisplaySlotQueue, during: Record<string, TimedEntry> = {}): string[] {
  const shown: string[] = [];
  for (let now = queue.current.value; now; now = queue.current.value) {
    const { address } = now.effect.media;
    shown.push(address);
    const next = during[address];
    delete during[address];
    if (next) queue.insertItemSorted(next);
    queue.entryFinished();
  }
  return shown;
}

test('the first is shown at once, then the most important, and equal ones as they came', () => {
  const queue = new DisplaySlotQueue();
  for (const [name, priority] of [
    ['a', 3],
    ['b', 5],
    ['c', 9],
    ['d', 5],
  ] as const) {
    queue.insertItemSorted(entry(name, priority));
  }
  expect(playAll(queue)).toEqual(['a', 'c', 'b', 'd']);
});

test('repeats follow each other, unless something more important has come', () => {
  const queue = new DisplaySlotQueue();
  queue.insertItemSorted(entry('a', 1, { repeats: 3 }));
  queue.insertItemSorted(entry('b', 1));
  expect(playAll(queue, { a: entry('c', 2) })).toEqual(['a', 'c', 'b', 'a', 'a']);
});

test('what could not be shown is not repeated', () => {
  const queue = new DisplaySlotQueue();
  queue.insertItemSorted(entry('a', 1, { repeats: 3 }));
  queue.insertItemSorted(entry('b', 1));
  queue.entryFinished(false);
  expect(playAll(queue)).toEqual(['b']);
});

test('what only a camera picture can show is left out, and after the end everything is', () => {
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
