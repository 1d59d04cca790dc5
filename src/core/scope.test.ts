/*
 * Checks the life of a `Scope`: the order of release, a release that throws, and the timers and
 * signal that end with it. Callbacks record what ran, so the tests also see what must not run.
 */
import { describe, expect, test, vi } from 'vitest';
import { delay } from './delay.ts';
import { Scope } from './scope.ts';

describe('a scope', () => {
  test('releases once, newest first, and releases at once what is added later', () => {
    const order: string[] = [];
    const scope = new Scope();
    scope.own(() => order.push('first'));
    scope.own({ release: () => order.push('second') });
    scope.release();
    scope.release();
    scope.own(() => order.push('late'));
    expect(order).toEqual(['second', 'first', 'late']);
  });

  test('releases the rest when one release fails, and reports the failure', () => {
    const rest = vi.fn();
    const scope = new Scope();
    scope.own(rest);
    // Added last and so released first: `rest` is reached only if the loop goes on after the
    // throw.
    scope.own(() => {
      throw new Error('stuck');
    });
    expect(() => scope.release()).toThrow('stuck');
    expect(rest).toHaveBeenCalledOnce();
  });

  test('stops its timers and aborts its signal', () => {
    vi.useFakeTimers();
    const late = vi.fn();
    const scope = new Scope();
    scope.after(10, late);
    scope.every(10, late);
    // Read before the release, so that this very signal has to be aborted, not one made
    // afterwards.
    const { signal } = scope;
    scope.release();
    vi.advanceTimersByTime(100);
    vi.useRealTimers();
    expect(late).not.toHaveBeenCalled();
    expect(signal.aborted).toBe(true);
    expect(scope.signal.aborted).toBe(true);
  });

  test('waits for a time that is too long for a timer', async () => {
    const early = vi.fn();
    const scope = new Scope();
    // Beyond the 2,147,483,647 ms that a timer can hold; passed on unchanged, it would fire almost
    // at once, within the 20 ms below.
    scope.after(3e9, early);
    scope.every(3e9, early);
    await delay(20);
    scope.release();
    expect(early).not.toHaveBeenCalled();
  });
});
