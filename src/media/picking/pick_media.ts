import type { Gallery } from '#platform/platform.ts';
import { texts } from './texts.ts';
import { VideoFrames } from './video_frames.ts';

const SHORTEST_VIDEO_SECONDS = 5;
const LONGEST_VIDEO_SECONDS = 600;

export interface PickedVideo {
  readonly file: File;
  /** Whole ones. */
  readonly durationSeconds: number;
  /** Its first frame. */
  readonly firstFrame: File;
}

/** Lets the person choose a picture, within their tap; null when they chose none. */
export function pickPhoto(gallery: Gallery): Promise<File | null> {
  return gallery.pick('image');
}

/** Lets the person choose a video, to be looked at with `describeVideo`. */
export function pickVideo(gallery: Gallery): Promise<File | null> {
  return gallery.pick('video');
}

/** Fails with a message for the person when the video cannot be played or is too short or too long. */
export async function describeVideo(file: File): Promise<PickedVideo> {
  const frames = await VideoFrames.open(file);
  try {
    const durationSeconds = Math.floor(frames.durationSeconds);
    if (durationSeconds < SHORTEST_VIDEO_SECONDS) throw new Error(texts.videoTooShort);
    if (durationSeconds > LONGEST_VIDEO_SECONDS) throw new Error(texts.videoTooLong);
    const frame = await frames.at(0, { quality: 1 });
    const firstFrame = new File([frame], `${Date.now()}.jpg`, { type: frame.type });
    return { file, durationSeconds, firstFrame };
  } finally {
    frames.release();
  }
}
