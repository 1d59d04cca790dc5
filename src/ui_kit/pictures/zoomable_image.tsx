/*
 * Shows a picture with a spinner until it loads, or a message in its place if it fails. The
 * image's own load and error events set the state, and reaching `ready` hands the frame and the
 * image to an `ImageZoom`, which handles the gestures from then on.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { Spinner } from '../feedback/spinner.tsx';
import { colors } from '../frame/theme.ts';
import { Text } from '../text/text.tsx';
import { texts } from '../texts.ts';
import { ImageZoom } from './image_zoom.ts';
import './zoomable_image.css';

/** A picture fitted into its area that can be zoomed with two fingers. */
export function ZoomableImage({ src, label }: { src: string; label: string }) {
  const frame = useRef<HTMLDivElement>(null);
  const picture = useRef<HTMLImageElement>(null);
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>('loading');

  // Waits for `ready` because the natural size reads as 0 until the picture has loaded. The
  // cleanup releases the zoom when the state changes or the view leaves, so none outlives its
  // elements.
  useLayoutEffect(() => {
    if (state !== 'ready' || !frame.current || !picture.current) return;
    const { naturalWidth: width, naturalHeight: height } = picture.current;
    const zoom = new ImageZoom(frame.current, picture.current, { picture: { width, height } });
    return () => zoom.release();
  }, [state]);

  return (
    <div ref={frame} class="zoomable-image">
      {state === 'loading' && <Spinner color={colors.lightText} />}
      {state === 'failed' ? (
        <Text color={colors.lightText}>{texts.pictureFailed}</Text>
      ) : (
        <img
          ref={picture}
          src={src}
          alt={label}
          draggable={false}
          onLoad={() => setState('ready')}
          onError={() => setState('failed')}
        />
      )}
    </div>
  );
}
