/*
 * Numbers each request, passes it to the host in one call and wraps the reply in an `HttpAnswer`.
 * While that call runs, `sent` finds the caller's `onSent` under the same number, and an abort is
 * told to the host with it. A host that is away becomes an `HttpError`; other errors pass through
 * unchanged.
 */
import { HostAwayError, type HostConnection } from './host_connection.ts';
import type { PageFunctions, RemoteHttpRequest } from './host_protocol.ts';
import { HttpAnswer } from './http_answer.ts';
import type { PageContent } from './page_content.ts';
import { type HttpClient, HttpError, type HttpRequest, type HttpResponse } from './platform.ts';

/** Sends requests through the host, because a page cannot choose every header or address. */
export class PageHttpClient implements HttpClient {
  private readonly progress = new Map<number, HttpRequest['onSent']>();
  private lastId = 0;

  constructor(
    private readonly connection: HostConnection,
    private readonly content: PageContent,
  ) {}

  readonly sent: PageFunctions['httpSent'] = (id, sentBytes, totalBytes) => {
    this.progress.get(id)?.(sentBytes, totalBytes);
  };

  async send({ signal, onSent, body, ...request }: HttpRequest): Promise<HttpResponse> {
    const id = ++this.lastId;
    if (onSent) this.progress.set(id, onSent);
    const abort = () => this.connection.tell('abortHttp', id);
    const send = (content: RemoteHttpRequest['body']) =>
      this.connection.call('sendHttp', id, { ...request, body: content, reportSent: onSent !== undefined });
    try {
      await this.connection.connected();
      // Checked after the wait, because a listener added to an already aborted signal is never
      // called. Nothing was sent yet, hence the `false`.
      if (signal?.aborted) throw new HttpError('aborted', false, 'the request was given up');
      signal?.addEventListener('abort', abort);
      const answer = await (body instanceof Uint8Array ? this.content.lend(body, send) : send(body));
      return new HttpAnswer(answer.status, answer.headers, answer.body);
    } catch (error) {
      if (!(error instanceof HostAwayError)) throw error;
      // With `maybeDone` true the server may have acted on the request, so a caller must not take
      // 'noReply' as "not done".
      throw new HttpError(error.maybeDone ? 'noReply' : 'unreachable', error.maybeDone, error.message);
    } finally {
      signal?.removeEventListener('abort', abort);
      this.progress.delete(id);
    }
  }
}
