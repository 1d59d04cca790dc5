import type { Ref } from 'preact';
import { useImperativeHandle, useLayoutEffect, useRef } from 'preact/hooks';
import { ImageZoom } from '#ui_kit/pictures/image_zoom.ts';
import type { MediaPlayer } from './media_player.ts';
import './video_texture_view.css';

export interface VideoZoom {
  /** Undoes the zoom. */
  reset(): void;
}

interface VideoTextureViewProps {
  media: MediaPlayer;
  /** Makes the video cover the whole space, and lets two fingers enlarge it up to twice. */
  zoom?: Ref<VideoZoom>;
}

/** The picture of a player, as large as its space. Empty until the first picture arrives. */
export function VideoTextureView({ media, zoom }: VideoTextureViewProps) {
  const frame = useRef<HTMLDivElement>(null);
  const zooming = useRef<ImageZoom>(undefined);
  const size = media.size.value;
  const zoomable = zoom !== undefined;
  useLayoutEffect(() => showIn(media.element, frame.current as HTMLElement), [media]);
  useLayoutEffect(() => {
    if (!zoomable || !size || !frame.current) return;
    zooming.current = new ImageZoom(frame.current, media.element, {
      minScale: 1,
      maxScale: 2,
      picture: size,
      fit: 'cover',
    });
    return () => zooming.current?.release();
  }, [media, size, zoomable]);
  useImperativeHandle(zoom ?? null, () => ({ reset: () => zooming.current?.reset() }), []);
  const landscape = !zoomable && size && size.width >= size.height;
  return (
    <div
      ref={frame}
      class={`video-texture${landscape ? ' landscape' : ''}${zoomable ? ' zoomable' : ''}`}
      style={size ? { '--ratio': size.width / size.height } : undefined}
    />
  );
}

/** The places that want each `<video>` element. It can be in only one: the newest place gets it. */
const places = new WeakMap<HTMLVideoElement, HTMLElement[]>();

function showIn(picture: HTMLVideoElement, place: HTMLElement): () => void {
  places.set(picture, [...(places.get(picture) ?? []), place]);
  place.append(picture);
  return () => {
    const left = (places.get(picture) ?? []).filter((one) => one !== place);
    places.set(picture, left);
    if (picture.parentElement === place) (left.at(-1) ?? unseen()).append(picture);
  };
}

let unseenPlace: HTMLElement | undefined;

/** A hidden place for an element: outside the page it would stop playing, and another view may need its sound. */
function unseen(): HTMLElement {
  unseenPlace ??= document.createElement('div');
  unseenPlace.hidden = true;
  if (!unseenPlace.isConnected) document.body.append(unseenPlace);
  return unseenPlace;
}
