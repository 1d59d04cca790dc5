import { delay } from '#core/delay.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { VideoFrames } from './video_frames.ts';

export const STRIP_FRAMES = 10;

const GRAB_PAUSE_MS = 100;

/** Source of the cover: a frame of the video, or a picture that the person picked. */
type CoverMode = 'frame' | 'picked';

type OpenFrames = (video: Blob) => Promise<Pick<VideoFrames, 'at' | 'release'>>;

/** Lets the person choose the cover picture of a video. */
export class CoverChoice {
  private readonly scope = new Scope();
  private readonly coverHolder = this.scope.own(new ValueHolder<Blob | null>(null));
  private readonly modeHolder = this.scope.own(new ValueHolder<CoverMode>('frame'));
  private readonly stripHolder = this.scope.own(new ValueHolder<readonly Blob[]>([]));
  private frames: ReturnType<OpenFrames> | undefined;
  private wantedMs = 0;
  private grabbedMs = -1;
  private grabbed: Blob | null = null;
  private grabbing = false;

  readonly cover: ReadonlySignal<Blob | null> = this.coverHolder;
  readonly mode: ReadonlySignal<CoverMode> = this.modeHolder;
  /** Small frames spread over the whole video, in order; filled as they are decoded. */
  readonly strip: ReadonlySignal<readonly Blob[]> = this.stripHolder;

  constructor(
    private readonly video: File,
    readonly durationSeconds: number,
    /** The length of the shorter side of the strip's frames, in pixels. */
    private readonly thumbnailSide: number,
    private readonly open: OpenFrames = VideoFrames.open,
  ) {}

  start(): void {
    this.grabCoverStill(0);
    this.fillStrip().catch(() => {}); // the cover can be chosen without the strip
  }

  /**
   * Shows the frame at a time. While a frame is being decoded, only the latest request is kept, so the
   * frame under the finger's last position is the one that stays.
   */
  grabCoverStill(timeMs: number): void {
    this.wantedMs = timeMs;
    if (!this.grabbing) void this.grab();
  }

  /** Time of the frame that was requested last. */
  get frameTimeMs(): number {
    return this.wantedMs;
  }

  /** Uses a picture of the person's instead of a frame. */
  showPicked(picture: Blob): void {
    this.modeHolder.value = 'picked';
    this.coverHolder.value = picture;
  }

  closePicked(): void {
    this.coverHolder.value = this.grabbed;
    this.modeHolder.value = 'frame';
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
        if (this.modeHolder.peek() === 'frame') this.coverHolder.value = frame;
        await delay(GRAB_PAUSE_MS, this.scope.signal);
      }
    } catch {
      // The page was closed, or there is no such frame: keep the current cover.
    } finally {
      this.grabbing = false;
    }
  }

  private async fillStrip(): Promise<void> {
    const frames = this.scope.own(await this.open(this.video));
    for (let at = 0; at < STRIP_FRAMES && !this.scope.released; at++) {
      while (this.grabbing) await delay(GRAB_PAUSE_MS, this.scope.signal); // the cover's frame comes first
      const seconds = (at / STRIP_FRAMES) * this.durationSeconds;
      const frame = await frames.at(seconds, { shortSide: this.thumbnailSide, quality: 0.75 });
      this.stripHolder.update((strip) => [...strip, frame]);
    }
    this.scope.drop(frames);
  }
}
