import type { MediaRef } from '#data/media_ref.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { LoopingMovie } from './looping_movie.tsx';

interface CatalogueMediaProps {
  entry: { readonly movie: MediaRef | null; readonly imageUrl: string | null };
  fit?: 'contain' | 'cover' | 'fill';
  width?: number | string;
  height?: number | string;
}

/** Shows a catalogue entry: its movie in a loop, or its picture if it has no movie. */
export function CatalogueMedia({ entry: { movie, imageUrl }, fit = 'fill', ...size }: CatalogueMediaProps) {
  const picture = imageUrl ? <RemoteImage src={imageUrl} fit={fit} instead="" {...size} /> : null;
  return movie ? <LoopingMovie material={movie} fit={fit} instead={picture} {...size} /> : picture;
}
