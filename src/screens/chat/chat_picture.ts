import type { ChatPicture } from '#account/chat/unsent_pictures.ts';
import { texts } from './texts.ts';

/** In pixels: enough for a zoomed view on a phone. Camera pictures are far larger and slow to send. */
const MAX_SIDE = 2048;
const QUALITY = 0.85;

/** Scales a chosen picture down to the size that the chat needs. */
export async function prepareChatPicture(file: File): Promise<ChatPicture> {
  const picture = await createImageBitmap(file, { imageOrientation: 'from-image' }).catch((cause) => {
    throw new Error(texts.pictureUnreadable, { cause });
  });
  const { width, height } = picture;
  const scale = MAX_SIDE / Math.max(width, height);
  if (scale >= 1 || file.type === 'image/gif') {
    picture.close();
    return { file, width, height };
  }
  const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale));
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#fff'; // background for transparent pixels
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  const smaller = await canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY });
  return {
    file: new File([smaller], 'picture.jpg', { type: smaller.type }),
    width: canvas.width,
    height: canvas.height,
  };
}
