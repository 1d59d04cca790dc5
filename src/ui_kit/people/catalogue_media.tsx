/*
 * Shows a catalogue entry as a movie if it has one, and otherwise as an image. For a movie,
 * LoopingMovie gets the material from the shared store and hands it to its player, which the view
 * draws. The same object gives both back in release.
 */
import type { MediaRef } from '#data/media_ref.ts';
import { AnimationMovieView } from '../animation/animation_movie_view.tsx';
import { MaterialStore } from '../animation/material_store.ts';
import { MovieController } from '../animation/movie_controller.ts';
import { RemoteImage } from '../remote_image.tsx';
import { useController } from '../use_controller.ts';
import { useHolder } from '../use_holder.tsx';

export interface CatalogueMediaProps {
  entry: { readonly movie: MediaRef | null; readonly imageUrl: string | null };
  width?: number | string;
  height?: number | string;
}

/** What a thing of the catalogue looks like: its movie, again and again, or else its picture. */
export function CatalogueMedia({ entry: { movie, imageUrl }, ...size }: CatalogueMediaProps) {
  if (movie) return <LoopingMovieView media={movie} {...size} />;
  return <RemoteImage src={imageUrl} fit="fill" instead="" {...size} />;
}

function LoopingMovieView({ media, ...size }: { media: MediaRef } & Omit<CatalogueMediaProps, 'entry'>) {
  const materials = useHolder(MaterialStore);
  // Keyed by the address, so an equal reference in a new object does not start the movie over.
  const { player } = useController(() => new LoopingMovie(materials, media), [media.address]);
  return <AnimationMovieView controller={player} fit="fill" {...size} />;
}

class LoopingMovie {
  readonly player = new MovieController({ autoPlay: true });

  constructor(
    private readonly materials: Pick<MaterialStore, 'acquireMovie' | 'releaseMaterialSubscriptions'>,
    private readonly media: MediaRef,
  ) {}

  async start(): Promise<void> {
    // The store may answer at once or with a promise; a rejected promise becomes null, which the
    // player is given as its source.
    const movie = await Promise.resolve(this.materials.acquireMovie(this, this.media)).catch(() => null);
    this.player.updateAnimationSource(movie);
  }

  release(): void {
    this.player.release();
    // The store knows the subscriber by this object, so it must be the one passed to acquireMovie.
    this.materials.releaseMaterialSubscriptions(this);
  }
}
