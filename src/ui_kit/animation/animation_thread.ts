import { closePictures, type DrawnMovie, drawMovieFrame, openPictures } from './movie_drawing.ts';
import { readMovieFile } from './movie_format.ts';
import type { FromThread, ToThread } from './thread_messages.ts';
import { VideoDrawing } from './video_drawing.ts';

/* What runs in the worker that draws animations. */

type Wish = Extract<ToThread, { kind: 'draw' | 'video' }>;

const movies = new Map<number, DrawnMovie>();
const canvases = new Map<number, OffscreenCanvas>();
const videos = new Map<number, VideoDrawing>();
/** What each canvas is to show next: of several wishes before a frame the last counts. */
const wishes = new Map<number, Wish>();

const answer = (message: FromThread) => self.postMessage(message);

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

function wish(next: Wish): void {
  if (wishes.size === 0) requestAnimationFrame(drawWishes);
  forgetWish(next.canvas);
  wishes.set(next.canvas, next);
}

function forgetWish(canvas: number): void {
  const last = wishes.get(canvas);
  if (last?.kind === 'video') last.frame.close();
  wishes.delete(canvas);
}

function drawWishes(): void {
  for (const [id, next] of [...wishes]) {
    const canvas = canvases.get(id);
    try {
      if (canvas) draw(canvas, next);
    } catch (error) {
      console.warn('an animation could not be drawn', error);
    }
    forgetWish(id);
  }
}

function draw(canvas: OffscreenCanvas, next: Wish): void {
  if (next.kind === 'video') {
    const drawing = videos.get(next.canvas) ?? new VideoDrawing(canvas);
    videos.set(next.canvas, drawing);
    drawing.draw(next.frame, next.layout);
    return;
  }
  const context = canvas.getContext('2d');
  const movie = movies.get(next.movie);
  if (context && movie) drawMovieFrame(context, movie, next.frame);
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
      canvases.set(data.canvas, data.surface);
      break;
    case 'draw':
    case 'video':
      wish(data);
      break;
    case 'close':
      forgetWish(data.canvas);
      canvases.delete(data.canvas);
      videos.get(data.canvas)?.release();
      videos.delete(data.canvas);
      break;
  }
};
