import { Scope } from '#core/scope.ts';
import type { FromThread, MovieFacts, ToThread } from './thread_messages.ts';
import type { VideoLayout } from './video_layout.ts';

/** A movie that can be shown at once, by any number of views. Whoever loaded it releases it. */
export interface LoadedMovie extends MovieFacts {
  readonly id: number;
  release(): void;
}

/** A canvas of the page that the worker draws on. */
export interface Surface {
  draw(movie: LoadedMovie, frame: number): void;
  /** Takes the frame over. */
  drawVideo(frame: VideoFrame, layout: VideoLayout): void;
  release(): void;
}

interface Load {
  resolve(facts: MovieFacts): void;
  reject(error: Error): void;
}

/**
 * Reads and draws animations beside the page, which only says which frame comes next: however much there is
 * to draw, touches and scrolling do not wait for it.
 */
export class AnimationWorker {
  private readonly scope = new Scope();
  private readonly loads = new Map<number, Load>();
  private worker: Worker | undefined;
  private lastId = 0;

  /** Fails when the bytes are no movie. */
  async decodeMovie(file: Uint8Array): Promise<LoadedMovie> {
    const id = ++this.lastId;
    const packed = file.slice();
    const facts = await new Promise<MovieFacts>((resolve, reject) => {
      this.loads.set(id, { resolve, reject });
      this.tell({ kind: 'load', movie: id, packed }, [packed.buffer]);
    });
    return { ...facts, id, release: () => this.tell({ kind: 'forget', movie: id }) };
  }

  /** Takes the canvas over for good. */
  openSurface(element: HTMLCanvasElement): Surface {
    const canvas = ++this.lastId;
    const surface = element.transferControlToOffscreen();
    this.tell({ kind: 'open', canvas, surface }, [surface]);
    return {
      draw: (movie, frame) => this.tell({ kind: 'draw', canvas, movie: movie.id, frame }),
      drawVideo: (frame, layout) => this.tell({ kind: 'video', canvas, frame, layout }, [frame]),
      release: () => this.tell({ kind: 'close', canvas }),
    };
  }

  release(): void {
    this.scope.release();
  }

  private tell(message: ToThread, transfer: Transferable[] = []): void {
    if (this.scope.released) return;
    this.worker ??= this.start();
    this.worker.postMessage(message, transfer);
  }

  private start(): Worker {
    const worker = new Worker(new URL('./animation_thread.ts', import.meta.url), { type: 'module' });
    this.scope.own(() => worker.terminate());
    worker.onmessage = ({ data }: MessageEvent<FromThread>) => {
      const load = this.loads.get(data.movie);
      this.loads.delete(data.movie);
      if ('facts' in data) load?.resolve(data.facts);
      else load?.reject(new Error(data.error));
    };
    worker.onerror = (event) => {
      for (const load of this.loads.values())
        load.reject(new Error(`the animation worker: ${event.message}`));
      this.loads.clear();
    };
    return worker;
  }
}
