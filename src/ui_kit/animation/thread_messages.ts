import type { VideoLayout } from './video_layout.ts';

export interface MovieFacts {
  readonly width: number;
  readonly height: number;
  readonly frameCount: number;
  /** Frames a second; 0 when the file does not say. */
  readonly frameRate: number;
}

/** What the worker is told. Movies and canvases go by numbers that the page gives. */
export type ToThread =
  | { kind: 'load'; movie: number; packed: Uint8Array }
  | { kind: 'forget'; movie: number }
  | { kind: 'open'; canvas: number; surface: OffscreenCanvas }
  | { kind: 'draw'; canvas: number; movie: number; frame: number }
  | { kind: 'video'; canvas: number; frame: VideoFrame; layout: VideoLayout }
  | { kind: 'close'; canvas: number };

/** What becomes of a movie that the worker was given. */
export type FromThread = { movie: number; facts: MovieFacts } | { movie: number; error: string };
