/*
 * Exercises the window locks through abort signals: waiting in line, giving up while waiting, and
 * losing a lock to someone who takes it.
 */
import { expect, test } from 'vitest';
import { holdWindowLock, isWindowLockHeld, takeWindowLock } from './window_lock.ts';

test('one holder has a name at a time; the next one waiting gets it', async () => {
  const [first, givenUp, next] = [new AbortController(), new AbortController(), new AbortController()];
  const held: string[] = [];
  const hold = (who: string, { signal }: AbortController) =>
    holdWindowLock('a clip', signal).then(
      () => held.push(who),
      () => held.push(`not ${who}`),
    );
  await hold('first', first);
  const waiting = [hold('given up', givenUp), hold('next', next)];
  // Aborting a request that still waits rejects it, so the queue behind the first holder moves up.
  givenUp.abort();
  await waiting[0];
  expect(held).toEqual(['first', 'not given up']);
  first.abort();
  await waiting[1];
  expect(held.at(-1)).toBe('next');
  next.abort();
});

test('a lock can be taken from its holder, who is told', async () => {
  const [first, second] = [new AbortController(), new AbortController()];
  const taken: string[] = [];
  takeWindowLock('a request', first.signal, () => taken.push('from the first'));
  takeWindowLock('a request', second.signal, () => taken.push('from the second'));
  await expect.poll(() => taken).toEqual(['from the first']);
  expect(await isWindowLockHeld('a request')).toBe(true);
  second.abort();
  await expect.poll(() => isWindowLockHeld('a request')).toBe(false);
  // The second hold ended by its own abort, which completes the request normally; `onTaken` runs
  // when the request rejects, as a stolen one does.
  expect(taken).toEqual(['from the first']);
});
