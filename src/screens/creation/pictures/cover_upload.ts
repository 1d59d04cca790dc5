import { LatestOnly } from '#core/latest_only.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { UploadKind } from '#media/upload/upload_ticket.ts';
import { sharedUrlOf, type Uploader } from '#media/upload/uploader.ts';

/** Width divided by height of every cover. */
export const COVER_RATIO = 0.75;

/** The cover of a series: the chosen picture, its upload and the resulting address. */
export class CoverUpload {
  private readonly turns = new LatestOnly();
  private readonly coverPreviewHolder = new ValueHolder<File | null>(null);
  private readonly uploadProgressHolder = new ValueHolder<number | null>(null);
  private readonly failedHolder = new ValueHolder(false);
  private readonly coverUrlHolder: ValueHolder<string | null>;

  /** The chosen file, shown before its upload has finished. */
  readonly coverPreview: ReadonlySignal<File | null> = this.coverPreviewHolder;
  /** From 0 to 1; null while nothing is uploading. */
  readonly uploadProgress: ReadonlySignal<number | null> = this.uploadProgressHolder;
  /** Whether the last upload has failed. */
  readonly failed: ReadonlySignal<boolean> = this.failedHolder;

  constructor(
    private readonly uploader: Pick<Uploader, 'uploadFile'>,
    coverUrl: string | null = null,
  ) {
    this.coverUrlHolder = new ValueHolder(coverUrl);
  }

  /** Null until the chosen picture is uploaded. */
  get coverUrl(): string | null {
    return this.coverUrlHolder.value;
  }

  set coverUrl(url: string | null) {
    this.coverUrlHolder.value = url;
  }

  /** Uploads a cover. Replaces a running upload, which ends without an error. */
  async upload(file: File): Promise<void> {
    const turn = this.turns.begin();
    this.coverPreviewHolder.value = file;
    this.uploadProgressHolder.value = 0;
    this.failedHolder.value = false;
    this.coverUrl = null;
    try {
      const result = await this.uploader.uploadFile(file, 'collectionCover', UploadKind.picture, {
        signal: turn.signal,
        onProgress: (fraction) => {
          if (turn.current) this.uploadProgressHolder.value = fraction;
        },
      });
      if (!turn.current) return;
      this.coverUrl = sharedUrlOf(result);
    } catch (error) {
      if (!turn.current) return;
      this.failedHolder.value = true;
      throw error;
    }
  }

  /** Uploads the chosen picture again if its upload has failed. */
  async uploadMissing(): Promise<void> {
    const file = this.coverPreviewHolder.peek();
    if (file && this.failedHolder.peek()) await this.upload(file);
  }

  release(): void {
    this.turns.release();
    this.coverPreviewHolder.release();
    this.uploadProgressHolder.release();
    this.failedHolder.release();
    this.coverUrlHolder.release();
  }
}
