import type { ComponentChildren, CSSProperties } from 'preact';
import { useLayoutEffect, useState } from 'preact/hooks';
import { LruMap } from '#core/lru_map.ts';
import { Icon } from './icon.tsx';
import './remote_image.css';

export interface RemoteImageProps {
  src: string | null | undefined;
  /** What it shows, where that says something that no text beside it does. */
  alt?: string;
  width?: number | string;
  height?: number | string;
  /** Width to height, where only one of them is known. */
  ratio?: number;
  fit?: 'cover' | 'contain' | 'fill' | 'scale-down';
  radius?: number | string;
  /** Stands where the picture is missing or cannot be loaded. When empty, what lies below shows until then too. */
  instead?: ComponentChildren;
  /** For the first picture that a page shows: it is not left for later. */
  eager?: boolean;
  style?: CSSProperties;
  onLoad?: (size: { width: number; height: number }) => void;
}

/** Pictures that were shown before come from the browser's cache and need no fading in. */
const seen = new LruMap<string, true>(2000);

interface Shown {
  readonly src: string | null;
  readonly known: boolean;
  readonly state: 'loading' | 'ready' | 'fading' | 'failed';
}

function begin(src: string | null): Shown {
  const known = src !== null && seen.peek(src) === true;
  return { src, known, state: src === null ? 'failed' : known ? 'ready' : 'loading' };
}

/** A picture by its address. It keeps its place while it loads, and fades in once. */
export function RemoteImage({ width = '100%', fit, ...props }: RemoteImageProps) {
  const src = props.src || null;
  const [last, setShown] = useState(() => begin(src));
  const shown = last.src === src ? last : begin(src);
  const { known, state } = shown;

  const ground = props.instead === '' ? ' bare' : '';

  const arrived = ({ naturalWidth, naturalHeight }: HTMLImageElement) => {
    if (state === 'loading') setShown({ ...shown, state: 'fading' });
    seen.set(src as string, true);
    props.onLoad?.({ width: naturalWidth, height: naturalHeight });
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
          alt={props.alt ?? ''}
          loading={props.eager ? 'eager' : 'lazy'}
          decoding={known ? 'sync' : 'async'}
          draggable={false}
          style={fit && { objectFit: fit }}
          onLoad={(event) => arrived(event.currentTarget)}
          onError={() => setShown({ ...shown, state: 'failed' })}
          src={src as string}
        />
      )}
    </div>
  );
}

interface MissingProps {
  alt: string | undefined;
  /** The network has come back: it may have been all that was missing. */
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
