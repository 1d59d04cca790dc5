/*
 * Loads a video until its first frame can be drawn and hands a copy, scaled to at most 320 pixels
 * in width, to a cache keyed by address.
 */
import { AsyncCache } from '#core/async_cache.ts';

const MAX_THUMBNAILS = 32;
const MAX_WIDTH = 320;

/** Creates a cache for the first frames of videos. */
export function videoThumbnails(): AsyncCache<string, ImageBitmap> {
  return new AsyncCache(loadVideoThumbnail, { limit: MAX_THUMBNAILS });
}

async function loadVideoThumbnail(address: string): Promise<ImageBitmap> {
  const video = document.createElement('video');
  video.muted = true;
  video.preload = 'auto';
  video.src = address;
  try {
    await new Promise((resolve, reject) => {
      video.onloadeddata = resolve;
      video.onerror = () => reject(new Error(`no picture of ${address}`));
    });
    // A width of 1920 becomes 320, while 200 stays 200; the height follows in proportion.
    const width = Math.min(MAX_WIDTH, video.videoWidth);
    return await createImageBitmap(video, { resizeWidth: width, resizeQuality: 'medium' });
  } finally {
    video.removeAttribute('src');
    video.load(); // stops the download
  }
}
