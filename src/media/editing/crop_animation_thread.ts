/*
 * Cuts an animated picture to an area and encodes it anew as a GIF, one frame after another. Each
 * message gets one reply, with either the result or the failure as text.
 */
import { GIFEncoder, quantize } from 'gifenc';
import { dither } from './dither.ts';
import type { CropReply, PictureArea } from './redraw_picture.ts';

/* Runs in the worker that crops animated pictures. */

self.onmessage = async ({ data }: MessageEvent<{ picture: Blob; area: PictureArea }>) => {
  const reply = await cropAnimation(data.picture, data.area).then(
    (cropped): CropReply => ({ cropped }),
    (error): CropReply => ({ failure: String(error) }), // a worker's `onerror` does not report rejections
  );
  self.postMessage(reply);
};

async function cropAnimation(picture: Blob, area: PictureArea): Promise<Blob> {
  const decoder = new ImageDecoder({ data: picture.stream(), type: picture.type });
  // Until all data has arrived, the number of frames may still grow.
  await decoder.completed;
  const { frameCount } = decoder.tracks.selectedTrack!;
  const canvas = new OffscreenCanvas(area.width, area.height);
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  const encoder = GIFEncoder();
  for (let frameIndex = 0; frameIndex < frameCount; frameIndex++) {
    const { image } = await decoder.decode({ frameIndex });
    // The canvas is reused, so without this fill the preceding frame would show through
    // transparent parts.
    context.fillStyle = '#fff';
    context.fillRect(0, 0, area.width, area.height);
    // The negative offsets bring the area's upper left corner to 0, 0.
    context.drawImage(image, -area.left, -area.top);
    const frame = context.getImageData(0, 0, area.width, area.height);
    const palette = quantize(frame.data, 256);
    // A frame without a duration gets 100 ms.
    const delay = (image.duration ?? 100_000) / 1000; // microseconds
    encoder.writeFrame(dither(frame, palette), area.width, area.height, { palette, delay });
    // Frees the decoded frame at once instead of leaving it to garbage collection.
    image.close();
  }
  decoder.close();
  encoder.finish();
  return new Blob([encoder.bytes()], { type: 'image/gif' });
}
