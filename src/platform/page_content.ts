import { type PageFunctions, PIECE_BYTES, type RemoteContent } from './host_protocol.ts';
import { PlatformError } from './platform.ts';

/** Lets the host read large content piece by piece, so that other calls can pass in between. */
export class PageContent {
  private readonly lent = new Map<number, Uint8Array | Blob>();
  private lastId = 0;

  readonly read: PageFunctions['readContent'] = async (id, start) => {
    const content = this.lent.get(id);
    if (content instanceof Uint8Array) return content.subarray(start, start + PIECE_BYTES);
    if (!content) throw new PlatformError('the content is no longer there');
    return new Uint8Array(await content.slice(start, start + PIECE_BYTES).arrayBuffer());
  };

  /** Lets the host read the content until the call has ended or the signal fires, which then fails the call. */
  async lend<T>(
    content: Uint8Array | Blob,
    call: (content: RemoteContent) => Promise<T>,
    signal?: AbortSignal,
  ): Promise<T> {
    signal?.throwIfAborted();
    if (content instanceof Uint8Array && content.length <= PIECE_BYTES) return call(content);
    const id = ++this.lastId;
    this.lent.set(id, content);
    const takeBack = () => this.lent.delete(id);
    signal?.addEventListener('abort', takeBack);
    try {
      return await call({ id, size: content instanceof Blob ? content.size : content.length });
    } catch (error) {
      signal?.throwIfAborted();
      throw error;
    } finally {
      signal?.removeEventListener('abort', takeBack);
      takeBack();
    }
  }
}
