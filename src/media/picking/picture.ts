import { texts } from './texts.ts';

/** A JPEG of what was drawn. */
export async function jpegOf(canvas: OffscreenCanvas, quality: number): Promise<Blob> {
  return canvas.convertToBlob({ type: 'image/jpeg', quality });
}

/** Decodes a picture, turned as its camera noted; fails with a message for the person. */
export async function openPicture(picture: Blob): Promise<ImageBitmap> {
  try {
    return await createImageBitmap(picture, { imageOrientation: 'from-image' });
  } catch (cause) {
    throw new Error(texts.pictureUnreadable, { cause });
  }
}
