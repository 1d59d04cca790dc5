import { latestOnly } from '#core/latest_only.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { UploadKind } from '#media/upload/upload_ticket.ts';
import { sharedUrlOf, type Uploader } from '#media/upload/uploader.ts';

/** Width to height of every cover. */
export const COVER_RATIO = 0.75;

/** The cover of a series: the picture that was chosen, and the address under which it will be found. */
export class CoverUpload {
  private readonly turns = latestOnly();
  private readonly preview = new ValueHolder<File | null>(null);
  private readonly progress = new ValueHolder<number | null>(null);
  private readonly broken = new ValueHolder(false);

  /** Shown from the device as soon as it is chosen. */
  readonly coverPreview: ReadonlySignal<File | null> = this.preview;
  /** From 0 to 1. */
  readonly uploadProgress: ReadonlySignal<number | null> = this.progress;
  /** The chosen picture did not arrive. */
  readonly failed: ReadonlySignal<boolean> = this.broken;

  constructor(
    private readonly uploader: Pick<Uploader, 'uploadFile'>,
    /** Null until the chosen picture has arrived. */
    public coverUrl: string | null = null,
  ) {}

  /** Takes the place of an earlier picture, whose upload ends without a word. */
  async upload(file: File): Promise<void> {
    const turn = this.turns.begin();
    this.preview.value = file;
    this.progress.value = 0;
    this.broken.value = false;
    this.coverUrl = null;
    try {
      const result = await this.uploader.uploadFile(file, 'collectionCover', UploadKind.picture, {
        signal: turn.signal,
        onProgress: (fraction) => {
          if (turn.current) this.progress.value = fraction;
        },
      });
      if (!turn.current) return;
      this.coverUrl = sharedUrlOf(result);
    } catch (error) {
      if (!turn.current) return;
      this.broken.value = true;
      throw error;
    }
  }

  /** For whoever wants to go on with a picture that did not arrive. */
  async uploadMissing(): Promise<void> {
    const file = this.preview.peek();
    if (file && this.broken.peek()) await this.upload(file);
  }

  release(): void {
    this.turns.release();
    this.preview.release();
    this.progress.release();
    this.broken.release();
  }
}
