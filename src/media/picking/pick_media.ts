import type { Gallery } from '#platform/platform.ts';
import { texts } from './texts.ts';
import { VideoFrames } from './video_frames.ts';
import { withoutNotes } from './without_notes.ts';

const MIN_VIDEO_SECONDS = 5;
const MAX_VIDEO_SECONDS = 600;

export interface PickedVideo {
  /** Without the camera's notes: this is sent. */
  readonly file: File;
  /** For taking pictures from it: Firefox cannot jump to every moment of a file that is made of pieces. */
  readonly original: File;
  /** Rounded to whole seconds. */
  readonly durationSeconds: number;
  readonly firstFrame: File;
}

/** Lets the person choose a picture; null when they cancel. Must be called from a tap. */
export function pickPhoto(gallery: Gallery): Promise<File | null> {
  return gallery.pick('image');
}

/** Lets the person choose a video. `describeVideo` checks it afterwards. */
export function pickVideo(gallery: Gallery): Promise<File | null> {
  return gallery.pick('video');
}

/**
 * Reads a video's details, and empties the camera's notes in it. Fails with a message for the person when it is
 * unplayable, too short or too long.
 */
export async function describeVideo(file: File): Promise<PickedVideo> {
  const frames = await VideoFrames.open(file);
  try {
    const durationSeconds = Math.floor(frames.durationSeconds);
    if (durationSeconds < MIN_VIDEO_SECONDS) throw new Error(texts.videoTooShort);
    if (durationSeconds > MAX_VIDEO_SECONDS) throw new Error(texts.videoTooLong);
    const frame = await frames.at(0, { quality: 1 });
    await frames.at(frames.durationSeconds, { quality: 0 }); // fails if the end of the file is missing
    const firstFrame = new File([frame], `${Date.now()}.jpg`, { type: frame.type });
    return { file: await withoutNotes(file), original: file, durationSeconds, firstFrame };
  } finally {
    frames.release();
  }
}
