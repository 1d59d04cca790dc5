/*
 * Draws movies and video frames on canvases that the page has handed over. Messages fill the maps
 * below: movies are stored by movie id, the rest by canvas id. An entry in `plays` keeps the frame
 * loop going, and the loop stops by itself when none is left. Loading is answered with facts or an
 * error; the other messages get no answer.
 */
import { closePictures, type DrawnMovie, drawMovieFrame, openPictures } from './movie_drawing.ts';
import { readMovieFile } from './movie_format.ts';
import { type FromThread, type MovieRun, secondsOf, type ToThread } from './thread_messages.ts';
import { VideoDrawing } from './video_drawing.ts';

/* The entry point of the worker that draws animations. */

type Play = Extract<ToThread, { kind: 'play' }>;

const movies = new Map<number, DrawnMovie>();
const contexts = new Map<number, OffscreenCanvasRenderingContext2D>();
const videos = new Map<number, VideoDrawing>();
/** The movie that each canvas plays, with the frame drawn last. */
const plays = new Map<number, Play & { drawn?: number }>();
/**
 * True while a frame is requested, so that several `play` messages share one loop.
 */
let drawing = false;

const answer = (message: FromThread) => self.postMessage(message);

/**
 * Answers once in either case, because the page's promise for this id waits for it. The pictures
 * stay here; the page gets just the facts.
 */
async function load(id: number, packed: Uint8Array): Promise<void> {
  try {
    const movie = await openPictures(await readMovieFile(packed));
    movies.set(id, movie);
    const { width, height, frameCount, frameRate } = movie;
    answer({ movie: id, facts: { width, height, frameCount, frameRate } });
  } catch (error) {
    answer({ movie: id, error: String(error) });
  }
}

/**
 * Called once for each canvas: Firefox gives a worker the context of a page's canvas only the first time.
 * `willReadFrequently` makes the processor draw. A slow or missing graphics card would slow down the whole page.
 */
const openContext = (surface: OffscreenCanvas) => surface.getContext('2d', { willReadFrequently: true })!;

function drawNext(): void {
  if (drawing) return;
  drawing = true;
  requestAnimationFrame(() => {
    // Must be reset before the call of `drawNext` below, which would otherwise return at once and
    // end the loop.
    drawing = false;
    for (const play of [...plays.values()]) drawMovie(play);
    if (plays.size > 0) drawNext();
  });
}

function drawMovie(play: Play & { drawn?: number }): void {
  const movie = movies.get(play.movie);
  const context = contexts.get(play.canvas);
  const at = movie && frameAt(movie, play.run);
  // Compares with undefined because frame 0 is a valid result.
  if (!movie || !context || at === undefined) {
    plays.delete(play.canvas);
    return;
  }
  // A screen usually refreshes more often than the movie changes: at 60 Hz, a movie of 20 frames
  // per second is drawn on about one pass in three. A new `play` message has no `drawn`, so its
  // first frame is drawn in any case.
  if (at !== play.drawn) drawMovieFrame(context, movie, at);
  play.drawn = at;
  const { startedAt, loops } = play.run;
  // A still picture or the last frame needs no more passes; the canvas keeps what was drawn.
  if (startedAt === null || (!loops && at === movie.frameCount - 1)) plays.delete(play.canvas);
}

function frameAt(movie: DrawnMovie, { startedAt, loops, frame: stillFrame }: MovieRun): number {
  if (startedAt === null) return stillFrame;
  // The page and the worker count `performance.now()` from different origins, so both sides need
  // absolute time. A start slightly in the future counts as zero.
  const seconds = Math.max(0, performance.timeOrigin + performance.now() - startedAt) / 1000;
  const passed = Math.floor((seconds / secondsOf(movie)) * movie.frameCount);
  // With 40 frames in 2 seconds, 2.5 seconds give 50 passed frames: frame 10 in a loop, otherwise
  // the last one, 39.
  return loops ? passed % movie.frameCount : Math.min(passed, movie.frameCount - 1);
}

function drawVideo({ canvas, frame, layout }: Extract<ToThread, { kind: 'video' }>): void {
  const context = contexts.get(canvas);
  if (!context) {
    // A video frame holds its memory until it is closed, and nothing else here would close this
    // one.
    frame.close();
    return;
  }
  const video = videos.get(canvas) ?? new VideoDrawing(context);
  videos.set(canvas, video);
  void video.show(frame, layout);
}

self.onmessage = ({ data }: MessageEvent<ToThread>) => {
  switch (data.kind) {
    case 'load':
      void load(data.movie, data.packed);
      break;
    case 'forget': {
      const movie = movies.get(data.movie);
      movies.delete(data.movie);
      if (movie) closePictures(movie);
      break;
    }
    case 'open':
      contexts.set(data.canvas, openContext(data.surface));
      break;
    case 'play':
      plays.set(data.canvas, data);
      drawNext();
      break;
    case 'rest':
      plays.delete(data.canvas);
      break;
    case 'video':
      drawVideo(data);
      break;
    case 'close':
      plays.delete(data.canvas);
      contexts.delete(data.canvas);
      videos.get(data.canvas)?.release();
      videos.delete(data.canvas);
      break;
  }
};
