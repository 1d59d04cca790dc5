import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { PickedVideo } from '#media/picking/pick_media.ts';
import type { NewClip } from '#media/transfers/transfer_manager.ts';

/** A clip that is being put together. */
export class ClipForm {
  private readonly picked = new ValueHolder<PickedVideo | null>(null);
  private readonly picture = new ValueHolder<File | null>(null);

  readonly video: ReadonlySignal<PickedVideo | null> = this.picked;
  readonly cover: ReadonlySignal<File | null> = this.picture;
  readonly description = new ValueHolder('');

  /** Its first frame is its cover until another one is chosen. */
  applyPickedVideo(video: PickedVideo): void {
    this.picked.value = video;
    this.picture.value = video.firstFrame;
  }

  removePickedVideo(): void {
    this.picked.value = null;
    this.picture.value = null;
  }

  chooseCover(cover: File): void {
    if (this.picked.peek()) this.picture.value = cover;
  }

  /** Nothing would be lost. */
  get empty(): boolean {
    return this.picked.peek() === null && this.description.peek() === '';
  }

  /** Null while there is no video. */
  get clip(): NewClip | null {
    const [video, cover] = [this.picked.peek(), this.picture.peek()];
    if (!video || !cover) return null;
    return {
      video: video.file,
      seconds: video.durationSeconds,
      cover,
      description: this.description.peek().trim(),
    };
  }
}
