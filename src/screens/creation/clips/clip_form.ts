import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { PickedVideo } from '#media/picking/pick_media.ts';
import type { NewClip } from '#media/transfers/transfer_manager.ts';

/** The form for a new clip: video, cover and description. */
export class ClipForm {
  private readonly videoHolder = new ValueHolder<PickedVideo | null>(null);
  private readonly coverHolder = new ValueHolder<File | null>(null);

  readonly video: ReadonlySignal<PickedVideo | null> = this.videoHolder;
  readonly cover: ReadonlySignal<File | null> = this.coverHolder;
  readonly description = new ValueHolder('');

  /** Uses the video's first frame as the cover until another one is chosen. */
  applyPickedVideo(video: PickedVideo): void {
    this.videoHolder.value = video;
    this.coverHolder.value = video.firstFrame;
  }

  removePickedVideo(): void {
    this.videoHolder.value = null;
    this.coverHolder.value = null;
  }

  chooseCover(cover: File): void {
    if (this.videoHolder.peek()) this.coverHolder.value = cover;
  }

  /** Whether the page can close without losing anything. */
  get empty(): boolean {
    return this.videoHolder.peek() === null && this.description.peek() === '';
  }

  /** The finished clip; null while there is no video. */
  get clip(): NewClip | null {
    const [video, cover] = [this.videoHolder.peek(), this.coverHolder.peek()];
    if (!video || !cover) return null;
    return {
      video: video.file,
      seconds: video.durationSeconds,
      cover,
      description: this.description.peek().trim(),
    };
  }
}
