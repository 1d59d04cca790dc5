/*
 * Takes one picture through its upload, the saving of its address and a final callback, while a
 * state tells how far it has come. The first attempt and each retry run through the same method,
 * which skips the upload once an address is known. Both requests carry the scope's signal, and
 * release ends that scope.
 */
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { UploadKind } from '#media/upload/upload_ticket.ts';
import { sharedUrlOf, type Uploader } from '#media/upload/uploader.ts';

type PictureUploadState = 'uploading' | 'saving' | 'failed';

/** Uploads one picture and adds it to the person's own. A retry repeats only the failed steps. */
export class PictureUpload {
  private readonly scope = new Scope();
  private readonly stateHolder = new ValueHolder<PictureUploadState>('uploading');
  /**
   * Kept after the first successful upload. A retry after a failed `done` therefore saves the
   * address again, but does not upload again.
   */
  private url: string | undefined;

  readonly state: ReadonlySignal<PictureUploadState> = this.stateHolder;

  constructor(
    readonly file: File,
    private readonly uploader: Pick<Uploader, 'uploadFile'>,
    private readonly savePictureAddress: (url: string, signal: AbortSignal) => Promise<void>,
    /** When `done` fails, it is retried like the other steps. */
    private readonly callbacks: { done(): Promise<void>; failed(error: unknown): void },
  ) {}

  start(): void {
    void this.submit();
  }

  /**
   * A failed step is reported through the state and `failed` instead of a rejection, which is why
   * `start` can drop the promise.
   */
  async submit(): Promise<void> {
    this.stateHolder.value = this.url ? 'saving' : 'uploading';
    try {
      this.url ??= await this.uploadUserPicture();
      this.stateHolder.value = 'saving';
      await this.savePictureAddress(this.url, this.scope.signal);
      if (!this.scope.released) await this.callbacks.done();
    } catch (error) {
      // Giving up the upload can itself end a request with an error, which is not a failure to
      // show.
      if (this.scope.released) return;
      this.stateHolder.value = 'failed';
      this.callbacks.failed(error);
    }
  }

  release(): void {
    this.scope.release();
    this.stateHolder.release();
  }

  private async uploadUserPicture(): Promise<string> {
    const { signal } = this.scope;
    return sharedUrlOf(
      await this.uploader.uploadFile(this.file, 'userPicture', UploadKind.picture, { signal }),
    );
  }
}
