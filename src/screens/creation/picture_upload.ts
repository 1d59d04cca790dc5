/*
 * Uploads a file, saves its address with the service and then tells the owner, showing the stage
 * reached through one state. The address outlives a failed attempt, so calling submit again goes
 * on from there. After release neither callback is called.
 */
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { UploadKind } from '#media/upload/upload_ticket.ts';
import { sharedUrlOf, type Uploader } from '#media/upload/uploader.ts';

type PictureUploadState = 'uploading' | 'saving' | 'failed';

/** Brings one picture to the person's own ones. A second try repeats only what has failed. */
export class PictureUpload {
  private readonly scope = new Scope();
  private readonly current = new ValueHolder<PictureUploadState>('uploading');
  /**
   * Undefined until the upload has succeeded; from then on submit skips that step.
   */
  private url: string | undefined;

  readonly state: ReadonlySignal<PictureUploadState> = this.current;

  constructor(
    readonly file: File,
    private readonly uploader: Pick<Uploader, 'uploadFile'>,
    private readonly savePictureAddress: (url: string) => Promise<void>,
    /** What `done` fails at is tried again like the rest. */
    private readonly told: { done(): Promise<void>; failed(error: unknown): void },
  ) {}

  start(): void {
    void this.submit();
  }

  async submit(): Promise<void> {
    this.current.value = this.url ? 'saving' : 'uploading';
    try {
      this.url ??= await this.uploadUserPicture();
      this.current.value = 'saving';
      await this.savePictureAddress(this.url);
      // If this rejects, the catch below marks the attempt as failed, and the next submit starts
      // again at saving.
      if (!this.scope.released) await this.told.done();
    } catch (error) {
      // An upload that ends because its owner has gone is no failure to report.
      if (this.scope.released) return;
      this.current.value = 'failed';
      this.told.failed(error);
    }
  }

  release(): void {
    this.scope.release();
    this.current.release();
  }

  private async uploadUserPicture(): Promise<string> {
    const { signal } = this.scope;
    return sharedUrlOf(
      await this.uploader.uploadFile(this.file, 'userPicture', UploadKind.picture, { signal }),
    );
  }
}
