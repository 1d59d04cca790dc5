import type { AlphaVideoLayout } from './alpha_video_layout.ts';

export interface MovieFacts {
  readonly width: number;
  readonly height: number;
  readonly frameCount: number;
  /** Frames per second. 0 when the file does not contain it. */
  readonly frameRate: number;
}

/** How a movie plays: since when, and whether it loops. Or the frame at which it stands still. */
export interface MovieRun {
  /** Milliseconds since the epoch. Null for a still frame. */
  readonly startedAt: number | null;
  /** Whether the movie starts again at its end. */
  readonly loops: boolean;
  /** The frame to show while `startedAt` is null. */
  readonly frame: number;
}

/** The messages to the worker. Movies and canvases have ids from the page. */
export type ToThread =
  | { kind: 'load'; movie: number; packed: Uint8Array }
  | { kind: 'forget'; movie: number }
  | { kind: 'open'; canvas: number; surface: OffscreenCanvas }
  | { kind: 'play'; canvas: number; movie: number; run: MovieRun }
  | { kind: 'rest'; canvas: number }
  | { kind: 'video'; canvas: number; frame: VideoFrame; layout: AlphaVideoLayout }
  | { kind: 'close'; canvas: number };

/** The worker's answer to `load`. */
export type FromThread = { movie: number; facts: MovieFacts } | { movie: number; error: string };

const USUAL_FRAME_RATE = 20;

export const secondsOf = ({ frameCount, frameRate }: Pick<MovieFacts, 'frameCount' | 'frameRate'>): number =>
  frameCount / (frameRate || USUAL_FRAME_RATE);
