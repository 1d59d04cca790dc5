import type { ChatPicture } from '#account/chat/unsent_pictures.ts';
import { redrawPicture } from '#media/editing/redraw_picture.ts';

/**
 * Enough for a zoomed view on a phone. Camera pictures are far larger and slow to send. A limit for the longer side
 * would make long screenshots too narrow to read.
 */
const MAX_PIXELS = 2048 * 2048;
const QUALITY = 0.85;

/** Draws a chosen picture in the size that the chat needs. */
export const prepareChatPicture = (file: File): Promise<ChatPicture> =>
  redrawPicture(file, { maxPixels: MAX_PIXELS, quality: QUALITY });
