import { texts } from './texts.ts';

/** In whole pixels of the picture, after the camera's rotation is applied. */
export interface PictureArea {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

export interface RedrawnPicture {
  readonly file: File;
  readonly width: number;
  readonly height: number;
}

/** The answer of the worker that crops animated pictures. */
export type CropReply = { readonly cropped: Blob } | { readonly failure: string };

/**
 * Enough for a zoomed view on a phone. Camera pictures are far larger and slow to load. A limit for the longer side
 * would make long screenshots too narrow to read.
 */
const MAX_PIXELS = 2048 * 2048;

/** Returns by how much to scale a picture that leaves the device. */
export const sharedScale = (width: number, height: number) =>
  Math.min(1, Math.sqrt(MAX_PIXELS / (width * height)));

interface RedrawOptions {
  /** The part to keep. */
  readonly area?: PictureArea;
  /** From 0 to 1, for formats that lose details. */
  readonly quality?: number;
}

/**
 * Draws a picture anew, so that only what one sees leaves the device: a file may also tell where a photo was taken,
 * or hold scripts. Use it for every picture that a person has picked. The result of cropping is a JPEG, or a GIF with
 * all frames for an animation. A whole animation stays as it is: no camera writes them, and drawn anew they are
 * several times larger.
 */
export async function redrawPicture(
  picture: Blob,
  { area, quality = 1 }: RedrawOptions,
): Promise<RedrawnPicture> {
  const whole = await openPicture(picture);
  try {
    const { width, height } = area ?? whole;
    if (await isMoving(picture)) {
      if (!area) return { file: nameFile(picture), width, height };
      const cropped = await cropAnimation(picture, area).catch(() => null); // a damaged one becomes a still picture
      if (cropped) return { file: nameFile(cropped), width, height };
    }
    const scale = sharedScale(width, height);
    const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale));
    const context = canvas.getContext('2d')!;
    // Drawings and screenshots stay sharp, and keep their transparent pixels.
    const keepsType = !area && scale === 1 && /^image\/(png|webp)$/.test(picture.type);
    if (!keepsType) {
      context.fillStyle = '#fff'; // background for transparent pixels
      context.fillRect(0, 0, canvas.width, canvas.height);
    }
    context.imageSmoothingQuality = 'high';
    const { left, top } = area ?? { left: 0, top: 0 };
    context.drawImage(whole, left, top, width, height, 0, 0, canvas.width, canvas.height);
    const drawn = await canvas.convertToBlob({ type: keepsType ? picture.type : 'image/jpeg', quality });
    return { file: nameFile(drawn), width: canvas.width, height: canvas.height };
  } catch (cause) {
    throw new Error(texts.unreadable, { cause });
  } finally {
    if (whole instanceof ImageBitmap) whole.close();
  }
}

const nameFile = (content: Blob) => {
  const ending = content.type.replace('image/', '').replace('jpeg', 'jpg');
  return new File([content], `${Date.now()}.${ending}`, { type: content.type });
};

async function openPicture(picture: Blob): Promise<ImageBitmap | HTMLImageElement> {
  try {
    return await createImageBitmap(picture, { imageOrientation: 'from-image' });
  } catch {
    // It refuses vector drawings and photos with a missing end, which an element shows.
    return openInElement(picture).catch((cause) => {
      throw new Error(texts.unreadable, { cause });
    });
  }
}

async function openInElement(picture: Blob): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = await new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(picture); // a canvas gives back no drawing with HTML in it that came from an object URL
  });
  await image.decode();
  return image;
}

async function isMoving(picture: Blob): Promise<boolean> {
  if (!/^image\/(gif|webp|png|apng|avif)$/.test(picture.type)) return false;
  if (!window.ImageDecoder) return false; // not in every browser: there, animations become still pictures
  const decoder = new ImageDecoder({ data: picture.stream(), type: picture.type });
  try {
    await decoder.completed;
    return (decoder.tracks.selectedTrack?.frameCount ?? 1) > 1;
  } catch {
    return false; // drawing it reports the error
  } finally {
    decoder.close();
  }
}

function cropAnimation(picture: Blob, area: PictureArea): Promise<Blob> {
  const worker = new Worker(new URL('./crop_animation_thread.ts', import.meta.url), { type: 'module' });
  return new Promise<Blob>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<CropReply>) =>
      'cropped' in data ? resolve(data.cropped) : reject(new Error(data.failure));
    worker.onerror = ({ message }) => reject(new Error(message));
    worker.postMessage({ picture, area });
  }).finally(() => worker.terminate());
}
