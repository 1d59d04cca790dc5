import type { ComponentChildren } from 'preact';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { MediaRef } from '#data/media_ref.ts';
import { AnimationMovieView, type AnimationMovieViewProps } from '#ui_kit/animation/animation_movie_view.tsx';
import { MovieController } from '#ui_kit/animation/movie_controller.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { MaterialStore } from './material_store.ts';

interface LoopingMovieProps extends Omit<AnimationMovieViewProps, 'controller'> {
  material: MediaRef;
  /** Shown during the first download, and if the movie cannot be loaded. */
  instead?: ComponentChildren;
}

/** A movie from the catalogue in an endless loop, such as the frame around a picture. */
export function LoopingMovie({ material, instead, ...look }: LoopingMovieProps) {
  const store = useHolder(MaterialStore);
  const loop = useController(() => new MovieLoop(store, material), [material.address]);
  return loop.missing.value ? instead : <AnimationMovieView controller={loop.player} {...look} />;
}

type Movies = Pick<MaterialStore, 'acquireMovie' | 'isMovieStored' | 'releaseMaterialSubscriptions'>;

export class MovieLoop {
  private readonly scope = new Scope();
  readonly player = this.scope.own(new MovieController({ autoPlay: true }));
  /** Whether `instead` is shown: the movie is still downloading, or cannot be loaded. */
  readonly missing = this.scope.own(new ValueHolder(false));

  constructor(
    private readonly movies: Movies,
    private readonly material: MediaRef,
  ) {
    this.scope.own(() => movies.releaseMaterialSubscriptions(this));
  }

  async start(): Promise<void> {
    const stored = await this.movies.isMovieStored(this.material).catch(() => false);
    if (this.scope.released) return;
    this.missing.value = !stored;
    const movie = await Promise.resolve(this.movies.acquireMovie(this, this.material)).catch(() => null);
    this.player.updateAnimationSource(movie);
    this.missing.value = movie === null;
  }

  release(): void {
    this.scope.release();
  }
}
