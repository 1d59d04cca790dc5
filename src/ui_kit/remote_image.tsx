import type { ComponentChildren, CSSProperties } from 'preact';
import { useRef, useState } from 'preact/hooks';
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
  /** Stands where the picture is missing or cannot be loaded. */
  instead?: ComponentChildren;
  /** For the first picture that a page shows: it is not left for later. */
  eager?: boolean;
  style?: CSSProperties;
  onLoad?: (size: { width: number; height: number }) => void;
}

/** Pictures that were shown before come from the browser's cache and need no fading in. */
const seen = new LruMap<string, true>(2000);

/** A picture by its address. It keeps its place while it loads, and fades in once. */
export function RemoteImage({ src, ...props }: RemoteImageProps) {
  return <Picture key={src} src={src || null} {...props} />;
}

function Picture({ src, width = '100%', fit = 'cover', ...props }: RemoteImageProps) {
  const known = useRef(seen.peek(src ?? '') === true).current;
  const [state, setState] = useState<'loading' | 'ready' | 'fading' | 'failed'>(
    src === null ? 'failed' : known ? 'ready' : 'loading',
  );

  const arrived = ({ naturalWidth, naturalHeight }: HTMLImageElement) => {
    if (state === 'loading') setState('fading');
    seen.set(src as string, true);
    props.onLoad?.({ width: naturalWidth, height: naturalHeight });
  };

  const look = state === 'fading' ? 'ready fading' : state;
  return (
    <div
      class={`remote-image ${look}`}
      style={{
        width,
        height: props.height,
        aspectRatio: props.ratio,
        borderRadius: props.radius,
        ...props.style,
      }}
    >
      {state === 'failed' ? (
        <div class="instead" {...(props.alt && { role: 'img', 'aria-label': props.alt })}>
          {props.instead ?? <Icon name="picture" size={28} style={{ maxWidth: '50%', maxHeight: '50%' }} />}
        </div>
      ) : (
        <img
          alt={props.alt ?? ''}
          loading={props.eager ? 'eager' : 'lazy'}
          decoding={known ? 'sync' : 'async'}
          draggable={false}
          style={{ objectFit: fit }}
          onLoad={(event) => arrived(event.currentTarget)}
          onError={() => setState('failed')}
          src={src as string}
        />
      )}
    </div>
  );
}
