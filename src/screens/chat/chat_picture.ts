import type { ChatPicture } from '#account/chat/unsent_pictures.ts';
import { redrawPicture } from '#media/editing/redraw_picture.ts';

const QUALITY = 0.85;

/** Draws a chosen picture in the size that the chat needs. */
export const prepareChatPicture = (file: File): Promise<ChatPicture> =>
  redrawPicture(file, { quality: QUALITY });
