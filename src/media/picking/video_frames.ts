import { delay } from '#core/delay.ts';
import { sharedScale } from '../editing/redraw_picture.ts';
import { texts } from './texts.ts';

const FRAME_TIMEOUT_MS = 250;

interface FrameOptions {
  /** The length of the shorter side in pixels. By default that of the video, unless it is very large. */
  readonly shortSide?: number;
  /** From 0 to 1. */
  readonly quality: number;
}

/** Extracts still pictures from a video file, one at a time. */
export class VideoFrames {
  private readonly video = document.createElement('video');
  private readonly address: string;
  private last: Promise<unknown> = Promise.resolve();

  private constructor(file: Blob) {
    this.address = URL.createObjectURL(file);
    this.video.muted = true;
    this.video.preload = 'auto';
    this.video.src = this.address;
  }

  /** Fails with a message for the person when the file cannot be played. */
  static async open(file: Blob): Promise<VideoFrames> {
    const frames = new VideoFrames(file);
    const { video } = frames;
    try {
      await next(video, 'loadeddata');
      if (video.duration === Number.POSITIVE_INFINITY) {
        video.currentTime = 1e9; // a recorded video reports its duration only once its end is reached
        await next(video, 'durationchange');
      }
      if (video.videoWidth === 0) throw new Error('a sound without a picture');
      return frames;
    } catch (cause) {
      frames.release();
      throw new Error(texts.videoUnreadable, { cause });
    }
  }

  get width(): number {
    return this.video.videoWidth;
  }

  get height(): number {
    return this.video.videoHeight;
  }

  get durationSeconds(): number {
    return this.video.duration;
  }

  /** The frame at a time, as a JPEG. Fails with a message for the person when the video is damaged before it. */
  at(seconds: number, { shortSide, quality }: FrameOptions): Promise<Blob> {
    const frame = this.last.then(async () => {
      const { video, width, height } = this;
      const time = Math.min(Math.max(seconds, 0), video.duration - 0.05); // there is no frame at the very end
      if (Math.abs(video.currentTime - time) > 0.001) {
        const drawn = new Promise((resolve) => video.requestVideoFrameCallback(resolve));
        video.currentTime = time;
        await next(video, 'seeked').catch((cause) => {
          throw new Error(texts.videoUnreadable, { cause });
        });
        // On a busy machine the frame before the jump may still be there. None comes if both are the same frame.
        await Promise.race([drawn, delay(FRAME_TIMEOUT_MS)]);
      }
      const scale =
        shortSide === undefined ? sharedScale(width, height) : shortSide / Math.min(width, height);
      const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale));
      canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height);
      return canvas.convertToBlob({ type: 'image/jpeg', quality });
    });
    this.last = frame.catch(() => {});
    return frame;
  }

  release(): void {
    this.video.removeAttribute('src');
    this.video.load(); // frees the memory and rejects pending frames
    URL.revokeObjectURL(this.address);
  }
}

function next(video: HTMLVideoElement, event: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const listening = new AbortController();
    const { signal } = listening;
    const end = (settle: () => void) => () => {
      listening.abort();
      settle();
    };
    video.addEventListener(event, end(resolve), { signal });
    const fail = end(() => reject(video.error ?? new Error('the video was closed')));
    video.addEventListener('error', fail, { signal });
    video.addEventListener('emptied', fail, { signal });
  });
}
