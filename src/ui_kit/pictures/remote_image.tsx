import type { ComponentChildren, CSSProperties } from 'preact';
import { useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks';
import { LruMap } from '#core/lru_map.ts';
import { Icon } from '../controls/icon.tsx';
import './remote_image.css';

export interface RemoteImageProps {
  src: string | null | undefined;
  /** The accessible name, where no text beside the picture says the same. */
  alt?: string;
  width?: number | string;
  height?: number | string;
  /** The ratio of width to height, where only one of them is known. */
  ratio?: number;
  fit?: 'cover' | 'contain' | 'fill' | 'scale-down';
  radius?: number | string;
  /** Replaces a missing or failed picture. An empty text also means `bare`. */
  instead?: ComponentChildren;
  /** Leaves the background transparent while the picture loads. */
  bare?: boolean;
  /** Loads the picture at once. For the first pictures of a page. */
  eager?: boolean;
  style?: CSSProperties;
  onLoad?: (size: { width: number; height: number }) => void;
}

/** Pictures that were shown before. They come from the browser's cache and do not fade in. */
const seen = new LruMap<string, true>(2000);

/** Whether the browser has this picture, so that it appears at once. */
export const wasShown = (src: string) => seen.peek(src) === true;

/** Call this when a picture has been loaded in another way, so that it appears at once. */
export const rememberShown = (src: string) => void seen.set(src, true);

/** Call this when a picture that was shown before fails to load. */
export const forgetShown = (src: string) => void seen.delete(src);

/** Loads a picture that is about to be placed, while its view is still being drawn. */
export function loadAhead(src: string | null): void {
  if (!src || wasShown(src)) return;
  const link = document.createElement('link');
  const end = () => link.remove();
  Object.assign(link, { rel: 'preload', as: 'image', href: src, onload: end, onerror: end });
  document.head.append(link);
}

interface Shown {
  readonly src: string | null;
  readonly since: number;
  readonly state: 'loading' | 'ready' | 'fading' | 'failed';
}

function begin(src: string | null): Shown {
  const state = src === null ? 'failed' : wasShown(src) ? 'ready' : 'loading';
  return { src, since: performance.now(), state };
}

/** So soon after it was placed, a picture appears at once. Later it fades in. */
const isSoon = ({ since }: Shown) => performance.now() - since < 100;

/** A picture from the network. Keeps its size while it loads, and fades in if that takes long. */
export function RemoteImage({ width = '100%', fit, ...props }: RemoteImageProps) {
  const src = props.src || null;
  const begun = useMemo(() => begin(src), [src]);
  const [last, setShown] = useState(begun);
  const shown = last.src === src ? last : begun;
  const { state } = shown;

  const image = useRef<HTMLImageElement>(null);
  useLayoutEffect(() => {
    if (state !== 'loading') return;
    // The browser reports a loaded picture a frame after it could have drawn it.
    const look = () => {
      if (image.current?.naturalWidth && image.current.complete) setShown({ ...shown, state: 'ready' });
      else if (isSoon(shown)) frame = requestAnimationFrame(look);
    };
    let frame = requestAnimationFrame(look);
    return () => cancelAnimationFrame(frame);
  }, [src, state]);

  const ground = props.bare || props.instead === '' ? ' bare' : '';

  const arrived = ({ naturalWidth, naturalHeight }: HTMLImageElement) => {
    if (state === 'loading') setShown({ ...shown, state: isSoon(shown) ? 'ready' : 'fading' });
    rememberShown(src as string);
    props.onLoad?.({ width: naturalWidth, height: naturalHeight });
  };
  const failed = () => {
    forgetShown(src as string);
    setShown({ ...shown, state: 'failed' });
  };

  return (
    <div
      class={`remote-image ${state === 'fading' ? 'ready fading' : state}${ground}`}
      style={{
        width,
        height: props.height,
        aspectRatio: props.ratio,
        borderRadius: props.radius,
        ...props.style,
      }}
    >
      {state === 'failed' ? (
        <Missing alt={props.alt} onOnline={() => setShown(begin(src))}>
          {props.instead}
        </Missing>
      ) : (
        <img
          key={src}
          ref={image}
          alt={props.alt ?? ''}
          loading={props.eager ? 'eager' : 'lazy'}
          decoding={state === 'ready' ? 'sync' : 'async'} // the background has gone
          draggable={false}
          style={fit && { objectFit: fit }}
          onLoad={(event) => arrived(event.currentTarget)}
          onError={failed}
          src={src as string}
        />
      )}
    </div>
  );
}

interface MissingProps {
  alt: string | undefined;
  /** Called when the network comes back, to try again. */
  onOnline: () => void;
  children: ComponentChildren;
}

function Missing({ alt, onOnline, children }: MissingProps) {
  useLayoutEffect(() => {
    addEventListener('online', onOnline);
    return () => removeEventListener('online', onOnline);
  });
  return (
    <div class="instead" {...(alt && { role: 'img', 'aria-label': alt })}>
      {children ?? <Icon name="picture" size={28} style={{ maxWidth: '50%', maxHeight: '50%' }} />}
    </div>
  );
}
