import { AsyncCache } from '#core/async_cache.ts';

const LIMIT = 32;
const WIDEST = 320;

/** First frames of videos, cached for as long as a view shows them. */
export function videoThumbnails(): AsyncCache<string, ImageBitmap> {
  return new AsyncCache(loadVideoThumbnail, { limit: LIMIT });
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
    const width = Math.min(WIDEST, video.videoWidth);
    return await createImageBitmap(video, { resizeWidth: width, resizeQuality: 'medium' });
  } finally {
    video.removeAttribute('src');
    video.load(); // stops the download
  }
}
