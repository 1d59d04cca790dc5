import { isIP } from 'node:net';
import { Readable } from 'node:stream';
import { checkServerIdentity } from 'node:tls';
import { promisify } from 'node:util';
import { brotliDecompress, gunzip, inflate } from 'node:zlib';
import { Agent, buildConnector, type Dispatcher } from 'undici';
import { HttpAnswer } from '#platform/http_answer.ts';
import {
  type HttpClient,
  HttpError,
  type HttpFailure,
  type HttpRequest,
  type HttpResponse,
} from '#platform/platform.ts';

const CONNECT_MS = 10_000;
const KEEP_ALIVE_MS = 30_000;
const SENT_PIECE_BYTES = 64 * 1024;

const decoders: Record<string, (bytes: Uint8Array) => Promise<Uint8Array>> = {
  gzip: promisify(gunzip),
  deflate: promisify(inflate),
  br: promisify(brotliDecompress),
};

/** Plain requests with connections that are kept: one set for each chosen address and name. */
export class NodeHttpClient implements HttpClient {
  private readonly agents = new Map<string, Agent>();

  /** `certificateAuthority` is trusted instead of the well-known ones: for servers of one's own. */
  constructor(private readonly options: { certificateAuthority?: string } = {}) {}

  async send(request: HttpRequest): Promise<HttpResponse> {
    const { status, headers, body } = await this.exchange(request);
    const decode = decoders[headers['content-encoding'] ?? ''];
    if (!decode || body.length === 0) return new HttpAnswer(status, headers, body);
    const { 'content-encoding': _, 'content-length': __, ...rest } = headers;
    try {
      return new HttpAnswer(status, rest, await decode(body));
    } catch (cause) {
      throw new HttpError('noReply', true, 'the answer is damaged', { cause });
    }
  }

  async release(): Promise<void> {
    const agents = [...this.agents.values()];
    this.agents.clear();
    await Promise.all(agents.map((agent) => agent.destroy()));
  }

  private exchange(request: HttpRequest): Promise<HttpAnswer> {
    return new Promise((resolve, reject) => {
      const { signal, timeoutMs } = request;
      if (signal?.aborted) throw new HttpError('aborted', false, 'the request was given up before it began');
      const url = new URL(request.url);
      const body = typeof request.body === 'string' ? new TextEncoder().encode(request.body) : request.body;
      const pieces: Uint8Array[] = [];
      let status = 0;
      let headers: Record<string, string> = {};
      let controller: Dispatcher.DispatchController | undefined;
      let ended = false;

      const end = () => {
        ended = true;
        clearTimeout(timer);
        signal?.removeEventListener('abort', abort);
      };
      const fail = (kind: HttpFailure, message: string, cause?: unknown) => {
        if (ended) return;
        end();
        // A controller is given just before the first byte is written.
        reject(new HttpError(kind, controller !== undefined, `${url.host}: ${message}`, { cause }));
        controller?.abort(new Error(message));
      };
      const abort = () => fail('aborted', 'the request was given up');
      const timer = setTimeout(() => fail('timeout', `no answer within ${timeoutMs} ms`), timeoutMs);
      signal?.addEventListener('abort', abort);

      const handler: Dispatcher.DispatchHandler = {
        onRequestStart(started) {
          if (ended) started.abort(new Error('given up while connecting'));
          else controller = started;
        },
        onResponseStart(_, statusCode, received) {
          status = statusCode;
          headers = joinHeaders(received);
        },
        onResponseData(_, piece) {
          pieces.push(piece);
        },
        onResponseEnd() {
          if (ended) return;
          end();
          resolve(new HttpAnswer(status, headers, joinBytes(pieces)));
        },
        onResponseError(_, error) {
          const kind = controller ? 'noReply' : isCertificateFailure(error) ? 'certificate' : 'unreachable';
          fail(kind, error.message, error);
        },
      };
      try {
        this.agentFor(request, url).dispatch(
          {
            origin: url.origin,
            path: url.pathname + url.search,
            method: request.method ?? 'GET',
            headers: withDefaults(request.headers, body, request.onSent !== undefined),
            body: body && request.onSent ? Readable.from(reportPieces(body, request.onSent)) : body,
          },
          handler,
        );
      } catch (error) {
        fail('unreachable', (error as Error).message, error);
      }
    });
  }

  private agentFor({ address, certificateName }: HttpRequest, url: URL): Agent {
    const name = certificateName ?? url.hostname.replace(/^\[|\]$/g, '');
    const key = `${address ?? ''} ${name}`;
    let agent = this.agents.get(key);
    if (!agent) {
      const connect = buildConnector({
        timeout: CONNECT_MS,
        ca: this.options.certificateAuthority,
        checkServerIdentity: (_, certificate) => checkServerIdentity(name, certificate),
      });
      agent = new Agent({
        keepAliveTimeout: KEEP_ALIVE_MS,
        headersTimeout: 0, // the whole exchange has its own limit
        bodyTimeout: 0,
        connect: (options, connected) =>
          connect(
            { ...options, hostname: address ?? options.hostname, servername: isIP(name) ? '' : name },
            connected,
          ),
      });
      this.agents.set(key, agent);
    }
    return agent;
  }
}

function withDefaults(
  headers: Record<string, string> = {},
  body: Uint8Array | undefined,
  inPieces: boolean,
): Record<string, string> {
  const names = new Set(Object.keys(headers).map((name) => name.toLowerCase()));
  return {
    ...headers,
    ...(names.has('accept-encoding') ? {} : { 'accept-encoding': 'gzip, deflate, br' }),
    ...(body && inPieces && !names.has('content-length') ? { 'content-length': String(body.length) } : {}),
  };
}

/** The next piece is asked for when the connection has taken the last one. */
async function* reportPieces(body: Uint8Array, onSent: (sent: number, total: number) => void) {
  for (let at = 0; at < body.length; at += SENT_PIECE_BYTES) {
    yield body.subarray(at, at + SENT_PIECE_BYTES);
    onSent(Math.min(at + SENT_PIECE_BYTES, body.length), body.length);
  }
}

function joinHeaders(received: Record<string, string | string[] | undefined>): Record<string, string> {
  const headers: Record<string, string> = {};
  for (const [name, value] of Object.entries(received)) {
    if (value !== undefined) headers[name.toLowerCase()] = Array.isArray(value) ? value.join(', ') : value;
  }
  return headers;
}

function joinBytes(pieces: Uint8Array[]): Uint8Array {
  const body = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    body.set(piece, at);
    at += piece.length;
  }
  return body;
}

function isCertificateFailure(error: Error & { code?: string }): boolean {
  return /CERT|SELF_SIGNED|UNABLE_TO_VERIFY|ALTNAME/.test(error.code ?? '');
}
