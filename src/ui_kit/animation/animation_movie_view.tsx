/*
 * Shows a controller's movie on a canvas that the animation worker draws. The outer component
 * mounts a new canvas for each movie id; the inner one hands its canvas to the worker when it is
 * first in sight, then passes on each run of the controller. Out of sight the canvas rests, and on
 * unmounting its surface is released.
 */
import type { CSSProperties } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { useHolder } from '../hooks/use_holder.tsx';
import { AnimationWorker, type LoadedMovie, type Surface } from './animation_worker.ts';
import type { MovieController } from './movie_controller.ts';

export interface AnimationMovieViewProps {
  controller: Pick<MovieController, 'movie' | 'run'>;
  fit?: 'contain' | 'cover' | 'fill';
  width?: number | string;
  height?: number | string;
}

/** Draws the movie of a controller. It is decoration: screen readers ignore it. */
export function AnimationMovieView({ controller, fit = 'contain', ...size }: AnimationMovieViewProps) {
  const movie = controller.movie.value;
  const style: CSSProperties = { display: 'block', width: '100%', height: '100%', objectFit: fit, ...size };
  // Takes up the same space until a movie arrives, so the layout does not jump.
  if (!movie) return <div style={style} />;
  // The key forces a fresh canvas for another movie. The effect below runs once per mount and
  // would otherwise keep playing the first movie, on a canvas whose size is already fixed.
  return <MovieCanvas key={movie.id} movie={movie} controller={controller} style={style} />;
}

interface MovieCanvasProps extends Pick<AnimationMovieViewProps, 'controller'> {
  movie: LoadedMovie;
  style: CSSProperties;
}

function MovieCanvas({ movie, controller, style }: MovieCanvasProps) {
  const worker = useHolder(AnimationWorker);
  const element = useRef<HTMLCanvasElement>(null);
  useLayoutEffect(() => {
    const canvas = element.current as HTMLCanvasElement;
    let surface: Surface | undefined;
    let inSight = canvas.clientWidth > 0;
    const open = () => {
      fitCanvas(canvas, movie); // the size cannot change once the worker has the canvas
      return worker.openSurface(canvas);
    };
    const draw = () => {
      if (!inSight) return surface?.rest();
      // A canvas can be handed over just once, so the surface is kept for later draws.
      surface ??= open();
      surface.play(movie, controller.run.peek());
    };
    const sight = new IntersectionObserver((entries) => {
      // One call may bring several changes; the last is the current state.
      inSight = entries.at(-1)?.isIntersecting ?? false;
      draw();
    });
    sight.observe(canvas);
    const stop = controller.run.subscribe(draw);
    return () => {
      stop();
      sight.disconnect();
      surface?.release();
    };
  }, []);
  return <canvas ref={element} style={style} />;
}

/** Sets the canvas to the resolution of the screen, or of the movie if that is lower. */
export function fitCanvas(
  canvas: HTMLCanvasElement,
  { width, height }: { width: number; height: number },
): void {
  // The larger ratio wins, so the picture is sharp in both directions. A movie of 800×400 in a box
  // of 200×200 at pixel ratio 1 needs 0.5 and gets 400×200. A canvas without a size yields 0 and
  // falls back to full resolution.
  const needed = Math.max(canvas.clientWidth / width, canvas.clientHeight / height) * devicePixelRatio;
  const scale = Math.min(needed || 1, 1);
  canvas.width = Math.max(1, Math.round(width * scale));
  canvas.height = Math.max(1, Math.round(height * scale));
}
