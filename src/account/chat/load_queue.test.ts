import { beforeEach, expect, test } from 'vitest';
import { LoadQueue } from './load_queue.ts';

/** Running loads by peer, which the test ends. */
let running: Map<string, { end(): void; fail(): void; target(): number }>;
let started: string[];
let queue: LoadQueue;
beforeEach(() => {
  running = new Map();
  started = [];
  queue = new LoadQueue((peerId, target) => {
    started.push(peerId);
    return new Promise((resolve, reject) => {
      running.set(peerId, { end: resolve, fail: () => reject(new Error(peerId)), target });
    });
  });
});
const settled = () => new Promise((resolve) => setTimeout(resolve));

test('loads two conversations at a time, the others in turn, even when one fails', async () => {
  for (const peerId of ['a', 'b', 'c', 'd', 'c']) queue.queueLoadForKey(peerId, 5);
  expect(started).toEqual(['a', 'b']);
  running.get('b')!.fail();
  await settled();
  expect(started).toEqual(['a', 'b', 'c']);
  queue.release();
  running.get('a')!.end();
  await settled();
  expect(started).toEqual(['a', 'b', 'c']);
});

test('`loadOncePerKey` joins a running load, or starts a waiting one at once', async () => {
  for (const peerId of ['a', 'b', 'c']) queue.queueLoadForKey(peerId, 5);
  const joined = queue.loadOncePerKey('a');
  expect(queue.loadOncePerKey('a')).toBe(joined);
  const ahead = queue.loadOncePerKey('c', 9);
  expect(started).toEqual(['a', 'b', 'c']);
  running.get('a')!.fail();
  await expect(joined).rejects.toThrow('a');
  running.get('c')!.end();
  await ahead;
  await settled();
  expect(started).toEqual(['a', 'b', 'c']);
  void queue.loadOncePerKey('a', 1);
  expect([started.length, running.get('a')!.target()]).toEqual([4, 1]);
});

test('a full load requested during the last page includes messages that arrived since', async () => {
  const opened = queue.loadOncePerKey('a');
  running.get('a')!.target();
  const resent = queue.loadOncePerKey('a');
  running.get('a')!.end();
  await settled();
  expect(started).toEqual(['a', 'a']);
  running.get('a')!.end();
  await Promise.all([opened, resent]);
  expect(started).toEqual(['a', 'a']);
});

test('a target can rise while its load runs; one raised too late starts another pass', async () => {
  queue.queueLoadForKey('a', 10);
  queue.queueLoadForKey('a', 20);
  queue.queueLoadForKey('a', 15);
  const first = running.get('a')!;
  expect(first.target()).toBe(20);
  queue.queueLoadForKey('a', 30);
  first.end();
  await settled();
  expect([started, running.get('a')!.target()]).toEqual([['a', 'a'], 30]);
  running.get('a')!.end();
  await settled();
  expect(started).toEqual(['a', 'a']);
});
