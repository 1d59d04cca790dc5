import { animate } from 'motion';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { wantsStillness } from '../reduced_motion.ts';
import type { LoadedMovie } from './animation_worker.ts';
import { texts } from './texts.ts';

const USUAL_FRAME_RATE = 20;

export const secondsOf = ({ frameCount, frameRate }: Pick<LoadedMovie, 'frameCount' | 'frameRate'>) =>
  frameCount / (frameRate || USUAL_FRAME_RATE);

/**
 * Shows one movie at a time, frame by frame. The movies belong to others. Where nothing is to move, the frame
 * in the middle stands for all of them.
 */
export class MovieController {
  private readonly shown = new ValueHolder<LoadedMovie | null>(null);
  private readonly at = new ValueHolder(0);
  private readonly autoPlay: boolean;
  private stop = () => {};
  private closed = false;

  readonly movie: ReadonlySignal<LoadedMovie | null> = this.shown;
  readonly frame: ReadonlySignal<number> = this.at;

  /** With `autoPlay` each movie plays again and again as soon as it is here. */
  constructor({ autoPlay = false } = {}) {
    this.autoPlay = autoPlay;
  }

  /** Takes another movie, or none. The one that is shown goes on undisturbed. */
  updateAnimationSource(movie: LoadedMovie | null): void {
    if (this.closed || this.shown.peek()?.id === movie?.id) return;
    this.stop();
    this.at.value = 0;
    this.shown.value = movie;
    if (movie && this.autoPlay) this.run(movie, true).catch(() => {});
  }

  /** Plays the movie, once it is here, so many times from its start. Fails when there is none or another takes its place. */
  async playMovieTimes(result: LoadedMovie | null | Promise<LoadedMovie | null>, times = 1): Promise<void> {
    if (times < 1) return;
    this.updateAnimationSource(null);
    const movie = await result;
    this.updateAnimationSource(movie);
    if (!movie) throw new Error(texts.playFailed);
    for (let left = times; left > 0; left--) await this.run(movie, false);
  }

  /** Back to the first frame, from where the movie plays once. */
  resetControllerToZero(): void {
    const movie = this.shown.peek();
    if (movie) this.run(movie, this.autoPlay).catch(() => {});
  }

  release(): void {
    this.closed = true;
    this.stop();
    this.shown.value = null;
  }

  /** Done at the last frame; fails when it does not get there. */
  private run(movie: LoadedMovie, again: boolean): Promise<void> {
    this.stop();
    if (this.closed) return Promise.reject(new Error(texts.playFailed));
    const still = wantsStillness();
    const last = movie.frameCount - 1;
    return new Promise((resolve, reject) => {
      const playing = animate(0, movie.frameCount, {
        duration: secondsOf(movie),
        ease: 'linear',
        repeat: again && !still ? Number.POSITIVE_INFINITY : 0,
        onUpdate: (frame) => {
          this.at.value = still ? last >> 1 : Math.min(Math.floor(frame), last);
        },
        onComplete: resolve,
      });
      this.stop = () => {
        this.stop = () => {};
        playing.stop();
        reject(new Error(texts.playFailed));
      };
    });
  }
}
