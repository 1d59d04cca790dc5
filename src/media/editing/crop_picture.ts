import { texts } from './texts.ts';

/** In whole pixels of the picture, after the camera's rotation is applied. */
export interface CropArea {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** The answer of the worker that crops animated pictures. */
export type CropReply = { readonly cropped: Blob } | { readonly failure: string };

/**
 * Crops a picture to the area: the result is a JPEG, or a GIF with all frames for an animation. Decoding and
 * encoding run off the main thread.
 */
export async function cropPicture(picture: Blob, area: CropArea): Promise<File> {
  const moves = await isMoving(picture);
  const cropped = moves ? await cropAnimation(picture, area) : await cropStill(picture, area);
  return new File([cropped], `${Date.now()}.${moves ? 'gif' : 'jpg'}`, { type: cropped.type });
}

async function cropStill(picture: Blob, { left, top, width, height }: CropArea): Promise<Blob> {
  const whole = await createImageBitmap(picture, { imageOrientation: 'from-image' }).catch((cause) => {
    throw new Error(texts.unreadable, { cause });
  });
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#fff'; // background for transparent pixels
  context.fillRect(0, 0, width, height);
  context.drawImage(whole, -left, -top);
  whole.close();
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 1 });
}

async function isMoving(picture: Blob): Promise<boolean> {
  if (!/^image\/(gif|webp|png|apng|avif)$/.test(picture.type)) return false;
  const decoder = new ImageDecoder({ data: picture.stream(), type: picture.type });
  try {
    await decoder.completed;
    return (decoder.tracks.selectedTrack?.frameCount ?? 1) > 1;
  } catch {
    return false; // cropping it reports the error
  } finally {
    decoder.close();
  }
}

function cropAnimation(picture: Blob, area: CropArea): Promise<Blob> {
  const worker = new Worker(new URL('./crop_animation_thread.ts', import.meta.url), { type: 'module' });
  return new Promise<Blob>((resolve, reject) => {
    const fail = (cause: string) => reject(new Error(texts.unreadable, { cause }));
    worker.onmessage = ({ data }: MessageEvent<CropReply>) =>
      'cropped' in data ? resolve(data.cropped) : fail(data.failure);
    worker.onerror = ({ message }) => fail(message);
    worker.postMessage({ picture, area });
  }).finally(() => worker.terminate());
}
