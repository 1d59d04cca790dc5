import { Scope } from '#core/scope.ts';
import type { AlphaVideoLayout } from './alpha_video_layout.ts';
import type { FromThread, MovieFacts, MovieRun, ToThread } from './thread_messages.ts';

/** A movie that is ready to play in any number of views. The caller that loaded it releases it. */
export interface LoadedMovie extends MovieFacts {
  readonly id: number;
  release(): void;
}

/** A canvas on which the worker draws. */
export interface Surface {
  /** Plays a movie. The worker times the frames by itself. */
  play(movie: LoadedMovie, run: MovieRun): void;
  /** Stops playing and keeps the current frame, for a canvas that is out of sight. */
  rest(): void;
  /** Draws a video frame and closes it. */
  drawVideo(frame: VideoFrame, layout: AlphaVideoLayout): void;
  release(): void;
}

interface Load {
  resolve(facts: MovieFacts): void;
  reject(error: Error): void;
}

/** The worker ends after this time without movies and canvases. */
const IDLE_MS = 1500;

/** Decodes and draws animations in a worker, so that they never delay touches and scrolling. */
export class AnimationWorker {
  private readonly scope = new Scope();
  private readonly loads = new Map<number, Load>();
  /** The ids of the movies and canvases in the worker. */
  private readonly held = new Set<number>();
  private worker: Scope | undefined;
  private tell: (message: ToThread, transfer?: Transferable[]) => void = () => {};
  private stopWaiting = () => {};
  private lastId = 0;

  /** Decodes a movie file. Fails when it is damaged. */
  async decodeMovie(file: Uint8Array): Promise<LoadedMovie> {
    const movie = this.hold();
    const packed = file.slice();
    try {
      const facts = await new Promise<MovieFacts>((resolve, reject) => {
        this.loads.set(movie, { resolve, reject });
        this.tell({ kind: 'load', movie, packed }, [packed.buffer]);
      });
      return { ...facts, id: movie, release: () => this.letGo(movie, { kind: 'forget', movie }) };
    } catch (error) {
      this.letGo(movie);
      throw error;
    }
  }

  /** Hands a canvas over to the worker. The page can no longer draw on it. */
  openSurface(element: HTMLCanvasElement): Surface {
    const canvas = this.hold();
    const surface = element.transferControlToOffscreen();
    this.tell({ kind: 'open', canvas, surface }, [surface]);
    return {
      play: (movie, run) => this.tell({ kind: 'play', canvas, movie: movie.id, run }),
      rest: () => this.tell({ kind: 'rest', canvas }),
      drawVideo: (frame, layout) => this.tell({ kind: 'video', canvas, frame, layout }, [frame]),
      release: () => this.letGo(canvas, { kind: 'close', canvas }),
    };
  }

  release(): void {
    this.scope.release();
  }

  private hold(): number {
    this.stopWaiting();
    if (!this.worker) this.start();
    this.held.add(++this.lastId);
    return this.lastId;
  }

  private letGo(id: number, message?: ToThread): void {
    if (!this.held.delete(id)) return;
    if (message) this.tell(message);
    if (this.held.size > 0 || !this.worker) return;
    this.stopWaiting();
    const cancel = this.worker.after(IDLE_MS, () => this.end('nothing to draw'));
    this.stopWaiting = () => this.worker?.drop(cancel);
  }

  private start(): void {
    if (this.scope.released) return;
    const scope = this.scope.own(new Scope());
    const worker = new Worker(new URL('./animation_thread.ts', import.meta.url), {
      type: 'module',
      name: 'animations',
    });
    scope.own(() => worker.terminate());
    worker.onmessage = ({ data }: MessageEvent<FromThread>) => {
      const load = this.loads.get(data.movie);
      this.loads.delete(data.movie);
      if ('facts' in data) load?.resolve(data.facts);
      else load?.reject(new Error(data.error));
    };
    worker.onerror = ({ message }) => this.end(message); // the worker's code could not be loaded
    this.worker = scope;
    this.tell = (message, transfer = []) => worker.postMessage(message, transfer);
  }

  private end(reason: string): void {
    const { worker } = this;
    this.worker = undefined;
    this.tell = () => {};
    if (worker) this.scope.drop(worker);
    for (const load of this.loads.values())
      load.reject(new Error(`the animation worker has ended: ${reason}`));
    this.loads.clear();
  }
}
