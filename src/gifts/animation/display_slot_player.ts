/*
 * Turns queue entries into playback, one at a time. After `start`, a non-null value of
 * `queue.current` begins a playback, and its end or failure is reported through `entryFinished`,
 * which makes the queue set the next value and so keeps the cycle going. Pictures are only timed
 * here, while movies and videos run through controllers that a view is bound to. One scope owns
 * the controllers and the subscription, and after its release nothing more is reported to the
 * queue.
 */
import { untracked } from '@preact/signals-core';
import { delay } from '#core/delay.ts';
import { Scope } from '#core/scope.ts';
import { EffectKind } from '#data/media_ref.ts';
import type { MaterialStore } from '#shared/catalogue/material_store.ts';
import { VapPlayer } from '#shared/catalogue/vap_player.ts';
import { MovieController } from '#ui_kit/animation/movie_controller.ts';
import type { DisplaySlotQueue, TimedEntry } from './display_slot_queue.ts';

const PICTURE_MS = 1500;
const NOTHING_MS = 250;

/** Plays the current entry of a `DisplaySlotQueue`, then asks for the next one. */
export class DisplaySlotPlayer {
  private readonly scope = new Scope();
  /**
   * The owner of the last movie. It is released only once the next movie is requested, which may use the same
   * file.
   */
  private movieOwner = {};

  readonly movies = this.scope.own(new MovieController());
  readonly videos = this.scope.own(new VapPlayer());

  constructor(
    private readonly queue: DisplaySlotQueue,
    private readonly materials: Pick<
      MaterialStore,
      'acquireMovie' | 'releaseMaterialSubscriptions' | 'resolveAnimationFile'
    >,
  ) {
    // Reads `movieOwner` at the time of release, so it frees the latest movie and not the initial
    // empty owner.
    this.scope.own(() => materials.releaseMaterialSubscriptions(this.movieOwner));
  }

  start(): void {
    const stop = this.queue.current.subscribe((entry) => {
      // The null set between entries needs no action. A repeat arrives as a new object, so it
      // counts as a change and plays again.
      if (entry) untracked(() => void this.playCurrentRequest(entry));
    });
    this.scope.own(stop);
  }

  release(): void {
    this.scope.release();
  }

  /** Plays an entry. One that fails is skipped. */
  private async playCurrentRequest(entry: TimedEntry): Promise<void> {
    const seen = await this.show(entry).then(
      () => true,
      (error) => {
        if (!this.scope.released) console.warn('an effect could not be shown', error);
        return false;
      },
    );
    if (!this.scope.released) this.queue.entryFinished(seen);
  }

  private show({ effect: { kind, media }, displayMs, timeoutMs }: TimedEntry): Promise<void> {
    switch (kind) {
      case EffectKind.picture:
        return this.wait(PICTURE_MS);
      case EffectKind.lowPicture:
        return this.wait(displayMs);
      case EffectKind.movie: {
        const owner = {};
        const movie = Promise.resolve(this.materials.acquireMovie(owner, media));
        this.materials.releaseMaterialSubscriptions(this.movieOwner);
        this.movieOwner = owner;
        // The limit covers loading only: a movie that has arrived may play for longer than
        // `timeoutMs`.
        return this.movies.playMovieTimes(this.inTime(movie, timeoutMs));
      }
      case EffectKind.video:
        return this.videos.playVapFile(this.inTime(this.materials.resolveAnimationFile(media), timeoutMs));
      default:
        return this.wait(NOTHING_MS);
    }
  }

  private wait(ms: number): Promise<void> {
    return delay(ms, this.scope.signal);
  }

  private inTime<T>(result: Promise<T>, ms: number): Promise<T> {
    // `Promise.race` also handles the loser, so a timeout after the file has arrived causes no
    // unhandled rejection.
    const late = this.wait(ms).then(() => Promise.reject(new Error('an animation did not come in time')));
    return Promise.race([result, late]);
  }
}
