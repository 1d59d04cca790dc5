import { delay } from '#core/delay.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { VideoFrames } from './video_frames.ts';

export const STRIP_FRAMES = 10;

const GRAB_PAUSE_MS = 100;

/** Whence the cover comes: a frame of the video, or a picture of the person's. */
type CoverMode = 'frame' | 'picked';

type OpenFrames = (video: Blob) => Promise<Pick<VideoFrames, 'at' | 'release'>>;

/** Finds the picture that is to stand for a video. */
export class CoverChoice {
  private readonly scope = new Scope();
  private readonly shown = this.scope.own(new ValueHolder<Blob | null>(null));
  private readonly source = this.scope.own(new ValueHolder<CoverMode>('frame'));
  private readonly thumbnails = this.scope.own(new ValueHolder<readonly Blob[]>([]));
  private frames: ReturnType<OpenFrames> | undefined;
  private wantedMs = 0;
  private grabbedMs = -1;
  private grabbed: Blob | null = null;
  private grabbing = false;

  readonly cover: ReadonlySignal<Blob | null> = this.shown;
  readonly mode: ReadonlySignal<CoverMode> = this.source;
  /** Small ones from the whole length, in order, as they come. */
  readonly strip: ReadonlySignal<readonly Blob[]> = this.thumbnails;

  constructor(
    private readonly video: File,
    readonly durationSeconds: number,
    private readonly thumbnailWidth: number,
    private readonly open: OpenFrames = VideoFrames.open,
  ) {}

  start(): void {
    this.grabCoverStill(0);
    this.fillStrip().catch(() => {}); // the cover can be chosen without it
  }

  /**
   * Shows the frame of a time. While one is on its way only the latest wish is kept, so that the last
   * position of a finger is also the frame that stays.
   */
  grabCoverStill(timeMs: number): void {
    this.wantedMs = timeMs;
    if (!this.grabbing) void this.grab();
  }

  /** Of the frame that was asked for last. */
  get frameTimeMs(): number {
    return this.wantedMs;
  }

  /** Takes a picture of the person's in place of a frame. */
  showPicked(picture: Blob): void {
    this.source.value = 'picked';
    this.shown.value = picture;
  }

  closePicked(): void {
    this.shown.value = this.grabbed;
    this.source.value = 'frame';
  }

  release(): void {
    this.scope.release();
    this.frames?.then((frames) => frames.release()).catch(() => {});
  }

  private async grab(): Promise<void> {
    this.grabbing = true;
    try {
      this.frames ??= this.open(this.video);
      const frames = await this.frames;
      while (this.wantedMs !== this.grabbedMs && !this.scope.released) {
        const timeMs = this.wantedMs;
        const frame = await frames.at(timeMs / 1000, { quality: 0.98 });
        this.grabbed = frame;
        this.grabbedMs = timeMs;
        if (this.source.peek() === 'frame') this.shown.value = frame;
        await delay(GRAB_PAUSE_MS, this.scope.signal);
      }
    } catch {
      // The page has gone, or there is no such frame: what was shown stays.
    } finally {
      this.grabbing = false;
    }
  }

  private async fillStrip(): Promise<void> {
    const frames = this.scope.own(await this.open(this.video));
    for (let at = 0; at < STRIP_FRAMES && !this.scope.released; at++) {
      while (this.grabbing) await delay(GRAB_PAUSE_MS, this.scope.signal); // that one is waited for
      const seconds = (at / STRIP_FRAMES) * this.durationSeconds;
      const frame = await frames.at(seconds, { width: this.thumbnailWidth, quality: 0.75 });
      this.thumbnails.update((strip) => [...strip, frame]);
    }
    this.scope.drop(frames);
  }
}
