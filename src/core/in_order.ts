import { unlessAborted } from './unless_aborted.ts';
import type { holdWindowLock } from './window_lock.ts';

/** The reason why work was not done: later work has taken its place. */
export class Replaced extends Error {
  override readonly name = 'Replaced';
}

/**
 * Does work that names the same thing one after the other, in all windows of the application. Other work does not wait.
 */
export class InOrder {
  /** For each name, settles once all work that was given so far has ended. Never rejects. */
  private readonly ends = new Map<string, Promise<unknown>>();
  /** Replaces the latest work of `runLatest`, by its names. */
  private readonly latest = new Map<string, AbortController>();

  constructor(private readonly holdLock: typeof holdWindowLock) {}

  /** Rejects with the signal's reason if that is aborted before the work's turn comes. */
  async run<T>(names: readonly string[], work: () => Promise<T>, signal?: AbortSignal): Promise<T> {
    if (names.length === 0) return work();
    const earlier = Promise.all(names.map((name) => this.ends.get(name)));
    const result = (signal ? unlessAborted(earlier, signal) : earlier).then(() =>
      this.afterOtherWindows(names, work, signal),
    );
    // Includes the earlier work: this one may be given up while that is still running.
    const end = Promise.allSettled([earlier, result]);
    for (const name of names) this.ends.set(name, end);
    try {
      return await result;
    } finally {
      void end.then(() => {
        for (const name of names) if (this.ends.get(name) === end) this.ends.delete(name);
      });
    }
  }

  /** Does only the latest work of the same names. Earlier work that still waits for its turn rejects with `Replaced`. */
  async runLatest<T>(names: readonly string[], work: () => Promise<T>, signal?: AbortSignal): Promise<T> {
    const key = names.join();
    this.latest.get(key)?.abort(new Replaced()); // does nothing to work that has begun
    const replaced = new AbortController();
    this.latest.set(key, replaced);
    const signals = signal ? [signal, replaced.signal] : [replaced.signal];
    try {
      return await this.run(names, work, AbortSignal.any(signals));
    } finally {
      if (this.latest.get(key) === replaced) this.latest.delete(key);
    }
  }

  private async afterOtherWindows<T>(
    names: readonly string[],
    work: () => Promise<T>,
    signal?: AbortSignal,
  ): Promise<T> {
    const working = new AbortController();
    try {
      // All windows take them in the same order, so that no two wait for each other.
      for (const name of [...names].sort()) {
        const turn = this.holdLock(name, working.signal);
        await (signal ? unlessAborted(turn, signal) : turn);
      }
      return await work();
    } finally {
      working.abort();
    }
  }
}
