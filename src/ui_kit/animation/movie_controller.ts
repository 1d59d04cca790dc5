import { batch } from '@preact/signals-core';
import { delay } from '#core/delay.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { prefersReducedMotion } from '../frame/reduced_motion.ts';
import type { LoadedMovie } from './animation_worker.ts';
import { texts } from './texts.ts';
import { type MovieRun, secondsOf } from './thread_messages.ts';

const atStart: MovieRun = { startedAt: null, loops: false, frame: 0 };

/**
 * Plays movies in a view, one at a time. It does not release them. With reduced motion the middle frame is
 * shown in place of the movement.
 */
export class MovieController {
  private readonly scope = new Scope();
  private readonly shown = this.scope.own(new ValueHolder<LoadedMovie | null>(null));
  private readonly running = this.scope.own(new ValueHolder(atStart));
  private readonly autoPlay: boolean;
  private last = new AbortController();

  readonly movie: ReadonlySignal<LoadedMovie | null> = this.shown;
  readonly run: ReadonlySignal<MovieRun> = this.running;

  /** With `autoPlay` each movie starts by itself and loops. */
  constructor({ autoPlay = false } = {}) {
    this.autoPlay = autoPlay;
    this.scope.own(() => this.last.abort());
  }

  /** Replaces the movie, or removes it with null. Setting the current movie again does not restart it. */
  updateAnimationSource(movie: LoadedMovie | null): void {
    if (this.scope.released || this.shown.peek()?.id === movie?.id) return;
    this.last.abort();
    batch(() => {
      this.shown.value = movie;
      this.running.value = movie && this.autoPlay ? begin(movie, true) : atStart;
    });
  }

  /**
   * Plays a movie `times` times from its start, once it is loaded. Rejects when there is no movie, or when
   * another one replaces it.
   */
  async playMovieTimes(result: LoadedMovie | null | Promise<LoadedMovie | null>, times = 1): Promise<void> {
    if (times < 1) return;
    this.updateAnimationSource(null);
    const movie = await result;
    this.updateAnimationSource(movie);
    if (!movie || this.scope.released) throw new Error(texts.playFailed);
    this.last = new AbortController();
    const { signal } = this.last;
    for (let left = times; left > 0; left--) {
      this.running.value = begin(movie, false);
      await delay(secondsOf(movie) * 1000, signal);
    }
  }

  /** Plays the movie from its first frame. */
  resetControllerToZero(): void {
    const movie = this.shown.peek();
    if (movie) this.running.value = begin(movie, this.autoPlay);
  }

  release(): void {
    this.scope.release();
  }
}

function begin({ frameCount }: LoadedMovie, loops: boolean): MovieRun {
  if (prefersReducedMotion()) return { startedAt: null, loops: false, frame: frameCount >> 1 };
  return { startedAt: performance.timeOrigin + performance.now(), loops, frame: 0 };
}
