import { LatestOnly } from '#core/latest_only.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

const EACH_MS = 4000;

interface PhotoSlideshowOptions {
  /** Resolves once the picture can be shown without delay. */
  readonly preload: (url: string) => Promise<unknown>;
  /** Whether the show is paused: it is out of sight, or the person prefers reduced motion. */
  readonly resting: () => boolean;
}

/** A slide show of a person's photos. Skips photos that cannot be loaded. */
export class PhotoSlideshow {
  private readonly scope = new Scope();
  private readonly current: ValueHolder<string>;
  private at = 0;
  private readonly turns = this.scope.own(new LatestOnly());

  readonly shownUrl: ReadonlySignal<string>;

  constructor(
    private urls: readonly string[],
    private readonly options: PhotoSlideshowOptions,
  ) {
    this.current = new ValueHolder(urls[0] ?? '');
    this.shownUrl = this.current;
  }

  start(): void {
    this.scope.every(EACH_MS, () => {
      if (this.urls.length > 1 && !this.options.resting()) void this.show((this.at + 1) % this.urls.length);
    });
  }

  /** Sets the photos. The current one stays if it is among them. */
  change(urls: readonly string[]): void {
    this.urls = urls;
    this.turns.cancel(); // cancels the loading of an old photo
    const at = urls.indexOf(this.current.peek());
    if (at < 0) return void this.show(0);
    this.at = at;
    this.preloadNext();
  }

  release(): void {
    this.scope.release();
    this.current.release();
  }

  private async show(index: number): Promise<void> {
    const url = this.urls[index];
    if (url === undefined) return;
    this.at = index;
    const turn = this.turns.begin();
    try {
      await this.options.preload(url);
    } catch {
      return; // the current photo stays until the next turn
    }
    if (!turn.current) return;
    this.current.value = url;
    this.preloadNext();
  }

  private preloadNext(): void {
    const next = this.urls[(this.at + 1) % this.urls.length];
    if (next === undefined || next === this.current.peek() || this.options.resting()) return;
    this.options.preload(next).catch(() => {}); // tried again in its turn
  }
}
