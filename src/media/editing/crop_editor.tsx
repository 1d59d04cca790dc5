import type { CSSProperties } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { colors } from '#ui_kit/frame/theme.ts';
import { useObjectUrl } from '#ui_kit/hooks/use_object_url.ts';
import { ImageZoom } from '#ui_kit/pictures/image_zoom.ts';
import { Text } from '#ui_kit/text/text.tsx';
import './crop_editor.css';
import type { PictureArea } from './redraw_picture.ts';
import { texts } from './texts.ts';

/** The part of the picture that is chosen in a `CropEditor`. */
export class CropView {
  private elements: { frame: HTMLElement; picture: HTMLImageElement } | undefined;
  /** The editor says that it cannot open the picture. */
  unreadable = false;

  show(frame: HTMLElement, picture: HTMLImageElement): () => void {
    const elements = { frame, picture };
    this.elements = elements;
    return () => {
      if (this.elements === elements) this.elements = undefined;
    };
  }

  /** In pixels of the picture; null before it has loaded. */
  get area(): PictureArea | null {
    if (!this.elements) return null;
    const { picture } = this.elements;
    const inside = this.elements.frame.getBoundingClientRect();
    const whole = picture.getBoundingClientRect(); // also right while the picture glides on after a drag
    const scale = picture.naturalWidth / whole.width;
    const left = Math.max(0, Math.round((inside.left - whole.left) * scale));
    const top = Math.max(0, Math.round((inside.top - whole.top) * scale));
    return {
      left,
      top,
      width: Math.min(picture.naturalWidth - left, Math.round(inside.width * scale)),
      height: Math.min(picture.naturalHeight - top, Math.round(inside.height * scale)),
    };
  }
}

interface CropEditorProps {
  picture: Blob;
  /** Width divided by height of the chosen part. */
  ratio: number;
  view: CropView;
  /** Colour over the parts outside the frame. */
  mask?: string;
}

/** Moves and zooms a picture under a frame of fixed shape to choose a part of it. */
export function CropEditor({ picture, ratio, view, mask = 'rgb(0 0 0 / 40%)' }: CropEditorProps) {
  const frame = useRef<HTMLDivElement>(null);
  const image = useRef<HTMLImageElement>(null);
  const [shape, setShape] = useState<{ width: number; height: number } | 'failed'>();
  const address = useObjectUrl(picture);

  useLayoutEffect(() => setShape((last) => (last === 'failed' ? undefined : last)), [picture]);

  useLayoutEffect(() => {
    view.unreadable = shape === 'failed';
  }, [shape, view]);

  useLayoutEffect(() => {
    if (typeof shape !== 'object' || !frame.current || !image.current) return;
    const zoom = new ImageZoom(frame.current, image.current, {
      picture: shape,
      fit: 'cover',
      minScale: 1,
      maxScale: 5,
    });
    const hide = view.show(frame.current, image.current);
    return () => {
      hide();
      zoom.release();
    };
  }, [shape, view]);

  if (shape === 'failed') {
    return (
      <div class="crop-editor">
        <Text color={colors.greyText}>{texts.unreadable}</Text>
      </div>
    );
  }
  const wider = shape ? shape.width / shape.height / ratio : 1;
  return (
    <div class="crop-editor">
      <div ref={frame} class="crop-frame" style={{ '--ratio': ratio, '--mask': mask } as CSSProperties}>
        <div class="reach" />
        {address && (
          <img
            ref={image}
            src={address}
            alt={texts.adjust}
            draggable={false}
            style={{
              width: `${Math.max(1, wider) * 100}%`,
              height: `${Math.max(1, 1 / wider) * 100}%`,
              left: `${Math.min(0, (1 - wider) / 2) * 100}%`,
              top: `${Math.min(0, (1 - 1 / wider) / 2) * 100}%`,
              visibility: shape ? undefined : 'hidden',
            }}
            onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) =>
              // A picture of the same shape, such as the next frame of a video, keeps the chosen part.
              setShape((last) =>
                typeof last === 'object' && last.width === width && last.height === height
                  ? last
                  : { width, height },
              )
            }
            onError={() => setShape('failed')}
          />
        )}
      </div>
    </div>
  );
}
