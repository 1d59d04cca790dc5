import type { VideoLayout } from './video_layout.ts';

export interface MovieFacts {
  readonly width: number;
  readonly height: number;
  readonly frameCount: number;
  /** Frames a second; 0 when the file does not say. */
  readonly frameRate: number;
}

/** How a canvas goes through a movie. */
export interface MovieRun {
  /** Milliseconds since the epoch; null when it stands still. */
  readonly startedAt: number | null;
  /** Begins anew at its end. */
  readonly again: boolean;
  /** Where it stands still. */
  readonly frame: number;
}

/** What the worker is told. Movies and canvases go by numbers that the page gives. */
export type ToThread =
  | { kind: 'load'; movie: number; packed: Uint8Array }
  | { kind: 'forget'; movie: number }
  | { kind: 'open'; canvas: number; surface: OffscreenCanvas }
  | { kind: 'play'; canvas: number; movie: number; run: MovieRun }
  | { kind: 'rest'; canvas: number }
  | { kind: 'video'; canvas: number; frame: VideoFrame; layout: VideoLayout }
  | { kind: 'close'; canvas: number };

/** What becomes of a movie that the worker was given. */
export type FromThread = { movie: number; facts: MovieFacts } | { movie: number; error: string };

const USUAL_FRAME_RATE = 20;

export const secondsOf = ({ frameCount, frameRate }: Pick<MovieFacts, 'frameCount' | 'frameRate'>): number =>
  frameCount / (frameRate || USUAL_FRAME_RATE);
