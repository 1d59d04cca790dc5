/*
 * Sends HTTP requests through undici agents, which keep connections open for reuse. send() opens
 * the body, then exchange() picks an agent by address and certificate name, dispatches the request
 * and gathers the answer in memory until it can be unpacked. The answer, a failure, the time limit
 * and the caller's signal compete to settle a request, and the first one wins. Failures become an
 * HttpError that tells whether the server may have received the request. After a change of
 * network, new requests get new agents while the old ones finish their work.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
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
import type { FolderFiles } from './files.ts';
import { NetworkWatch } from './network_watch.ts';

/**
 * Limits connecting alone; a shorter time limit of the request ends it sooner.
 */
const CONNECT_TIMEOUT_MS = 10_000;
const KEEP_ALIVE_MS = 30_000;
/**
 * The size of the pieces that bytes are split into for progress reports, and of the output chunks
 * when unpacking.
 */
const PIECE_BYTES = 64 * 1024;
/** Far more than the largest film. An answer is held in memory as a whole, also after unpacking. */
const MAX_ANSWER_BYTES = 200 * 1024 * 1024;

type Decoder = (
  bytes: Uint8Array,
  options: { maxOutputLength: number; chunkSize: number },
) => Promise<Uint8Array>;
/**
 * The keys are values of the content-encoding header and must cover what exchange() offers in
 * accept-encoding.
 */
const decoders: Record<string, Decoder> = {
  gzip: promisify(gunzip),
  deflate: promisify(inflate),
  br: promisify(brotliDecompress),
};

/**
 * The length counts the bytes that the body will yield. It becomes the content-length of a body
 * sent in pieces and the total in progress reports.
 */
interface Content {
  readonly length: number;
  readonly body: Uint8Array | AsyncIterable<Uint8Array> | undefined;
}

/** Sends requests with any header to any address, and keeps connections open for reuse. */
export class NodeHttpClient implements HttpClient {
  /** One agent for each combination of address and certificate name. */
  private agents = new Map<string, Agent>();
  /** Agents of an earlier network, until their running requests have ended. */
  private readonly leaving = new Set<Agent>();
  private readonly network = new NetworkWatch();
  private readonly maxAnswerBytes: number;

  /** `certificateAuthority` (PEM) replaces the well-known authorities, for private servers. */
  constructor(
    private readonly files: Pick<FolderFiles, 'locate'>,
    private readonly options: { certificateAuthority?: string; maxAnswerBytes?: number } = {},
  ) {
    this.maxAnswerBytes = options.maxAnswerBytes ?? MAX_ANSWER_BYTES;
  }

  /**
   * The time limit starts in exchange(), after the body has been opened. A file that cannot be
   * read fails here, before any connection is used.
   */
  async send(request: HttpRequest): Promise<HttpResponse> {
    return this.exchange(request, await this.open(request.body));
  }

  async release(): Promise<void> {
    // Includes the leaving agents, which may still have running requests. destroy() does not wait
    // for these; they fail.
    const agents = [...this.agents.values(), ...this.leaving];
    this.agents.clear();
    await Promise.all(agents.map((agent) => agent.destroy()));
  }

  private async open(body: HttpRequest['body']): Promise<Content> {
    if (body === undefined) return { length: 0, body };
    // Encoded first, because the length counts bytes, not characters.
    if (typeof body === 'string') return this.open(new TextEncoder().encode(body));
    if (body instanceof Uint8Array) return { length: body.length, body };
    try {
      const path = this.files.locate(body.folder, body.path);
      const { size } = await stat(path);
      if (!('start' in body)) return { length: size, body: readPieces(path) };
      // The end of a range is exclusive here but inclusive for createReadStream, hence the minus
      // 1. With start 2 and end 10 in a file of 6 bytes, end becomes 6, the length 4, and bytes 2
      // to 5 are read.
      const end = Math.min(body.end, size);
      return { length: end - body.start, body: readPieces(path, { start: body.start, end: end - 1 }) };
    } catch (cause) {
      throw new HttpError('unreachable', false, 'the file to send cannot be read', { cause });
    }
  }

  private exchange(request: HttpRequest, { length, body }: Content): Promise<HttpAnswer> {
    return new Promise((resolve, reject) => {
      const { signal, timeoutMs, onSent } = request;
      const { maxAnswerBytes } = this;
      const pieces: Uint8Array[] = [];
      let received = 0;
      let status = 0;
      let headers: Record<string, string> = {};
      /** Set just before the first byte is written. */
      let controller: Dispatcher.DispatchController | undefined;
      let ended = false;

      // Without this, a signal that outlives the request would gather one listener for each
      // request.
      const end = () => {
        ended = true;
        clearTimeout(timer);
        signal?.removeEventListener('abort', abort);
      };
      // A set controller means that bytes may have been written, which becomes maybeReached. end()
      // comes first, so that the error event caused by the abort finds the request ended and does
      // nothing.
      const fail = (kind: HttpFailure, message: string, cause?: unknown) => {
        if (ended) return;
        end();
        reject(new HttpError(kind, controller !== undefined, message, { cause }));
        controller?.abort(new Error(message));
      };
      const abort = () => fail('aborted', 'the request was given up');
      const timer = setTimeout(() => fail('timeout', `no answer within ${timeoutMs} ms`), timeoutMs);
      // A signal that is already aborted fires no event, so it is checked here. This must follow
      // the creation of the timer, which end() clears.
      if (signal?.aborted) return abort();
      signal?.addEventListener('abort', abort);

      const handler: Dispatcher.DispatchHandler = {
        // Runs when a connection is ready for the request. One that ended while connecting had no
        // controller to abort, so it is stopped here, before it is written.
        onRequestStart(started) {
          if (ended) started.abort(new Error('given up while connecting'));
          else controller = started;
        },
        onResponseStart(_, statusCode, fields) {
          status = statusCode;
          headers = joinHeaders(fields);
        },
        onResponseData(_, piece) {
          received += piece.length;
          // Counts the bytes as they arrive, still packed; unpack() applies the same limit to the
          // unpacked size. An answer of exactly the limit passes.
          if (received > maxAnswerBytes) fail('noReply', 'the answer is too large');
          else pieces.push(piece);
        },
        onResponseEnd() {
          unpack(new HttpAnswer(status, headers, joinBytes(pieces)), maxAnswerBytes).then(
            (answer) => {
              // The time limit and the signal stay active during unpacking, so the request may
              // have failed meanwhile.
              if (ended) return;
              end();
              resolve(answer);
            },
            (cause) => fail('noReply', 'the answer is damaged or too large', cause),
          );
        },
        onResponseError(_, error) {
          // Without a controller the connection never became ready, so the cause lies in
          // connecting or in the certificate.
          if (controller) fail('noReply', error.message, error);
          else fail(isCertificateFailure(error) ? 'certificate' : 'unreachable', error.message, error);
        },
      };
      // Bytes without progress reports go to undici as they are, and it knows their length.
      // Anything else becomes a stream of unknown length, which would be sent chunked without the
      // explicit content-length.
      const inPieces = body && (onSent || !(body instanceof Uint8Array));
      // An invalid URL throws here, before anything is sent, and counts as unreachable.
      try {
        const url = new URL(request.url);
        this.agentFor(request, url).dispatch(
          {
            origin: url.origin,
            path: url.pathname + url.search,
            method: request.method ?? 'GET',
            headers: addHeaders(request.headers, {
              'accept-encoding': 'gzip, deflate, br',
              ...(inPieces && { 'content-length': String(length) }),
            }),
            body: inPieces
              ? Readable.from(countPieces(body, length, onSent))
              : (body as Uint8Array | undefined),
          },
          handler,
        );
      } catch (error) {
        fail('unreachable', (error as Error).message, error);
      }
    });
  }

  /** Replaces all connections when they may be dead: a request on one would wait until its time limit. */
  private dropOldConnections(): void {
    if (!this.network.hasChanged()) return;
    for (const agent of this.agents.values()) {
      // close() lets running requests finish. Until then the agent stays in this set, where
      // release() can find it.
      this.leaving.add(agent);
      void agent.close().finally(() => this.leaving.delete(agent));
    }
    this.agents = new Map();
  }

  private agentFor({ address, certificateName }: HttpRequest, url: URL): Agent {
    // Must come before the lookup, or the request could get an agent that is being closed.
    this.dropOldConnections();
    // A URL writes an IPv6 address in brackets, while isIP() and the certificate check need it
    // without: [::1] becomes ::1.
    const name = certificateName ?? url.hostname.replace(/^\[|\]$/g, '');
    const key = `${address ?? ''} ${name}`;
    let agent = this.agents.get(key);
    if (!agent) {
      const connect = buildConnector({
        // A request that times out ends its HTTP/1.1 connection. With HTTP/2 the next one would use it again,
        // also when it is dead.
        allowH2: false,
        timeout: CONNECT_TIMEOUT_MS,
        ca: this.options.certificateAuthority,
        // Checks against the expected name instead of the host connected to, which may be a mere
        // address.
        checkServerIdentity: (_, certificate) => checkServerIdentity(name, certificate),
      });
      // A given address replaces the host name only for connecting, so no lookup takes place. An
      // IP address is not sent as TLS server name, as that field allows only host names.
      agent = new Agent({
        keepAliveTimeout: KEEP_ALIVE_MS,
        headersTimeout: 0, // the request has its own time limit
        bodyTimeout: 0,
        // Sets the TLS server name, which undici would otherwise take from the Host header.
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

async function unpack(answer: HttpAnswer, maxBytes: number): Promise<HttpAnswer> {
  const decode = decoders[answer.headers['content-encoding'] ?? ''];
  // An encoding that is not in the table leaves the answer as it came. An empty body can still
  // carry the header, and decoding it would fail.
  if (!decode || answer.body.length === 0) return answer;
  // Both headers describe the packed bytes and would be wrong for the new body.
  const { 'content-encoding': _, 'content-length': __, ...headers } = answer.headers;
  // Decoding rejects when the output exceeds maxBytes, so a small packed answer cannot fill the
  // memory.
  return new HttpAnswer(
    answer.status,
    headers,
    await decode(answer.body, { maxOutputLength: maxBytes, chunkSize: PIECE_BYTES }),
  );
}

/** Adds headers; those that the caller has set stay. */
function addHeaders(
  headers: Record<string, string> = {},
  more: Record<string, string>,
): Record<string, string> {
  // Header names ignore case, so a caller's Accept-Encoding keeps out the one added here. The
  // names in the second map must be in lower case.
  const given = new Set(Object.keys(headers).map((name) => name.toLowerCase()));
  return {
    ...headers,
    ...Object.fromEntries(Object.entries(more).filter(([name]) => !given.has(name))),
  };
}

/** Opens the file when the first piece is read, and closes it after the last one. */
async function* readPieces(path: string, range?: { start: number; end: number }): AsyncIterable<Uint8Array> {
  yield* createReadStream(path, range);
}

/** Passes on pieces and reports the progress after the connection has taken each. */
async function* countPieces(
  body: Uint8Array | AsyncIterable<Uint8Array>,
  total: number,
  onSent: HttpRequest['onSent'],
): AsyncIterable<Uint8Array> {
  let sent = 0;
  for await (const piece of body instanceof Uint8Array ? split(body) : body) {
    yield piece;
    // Runs only when the next piece is asked for. For 200,000 bytes from memory the reports are
    // 65,536, 131,072, 196,608 and 200,000.
    sent += piece.length;
    onSent?.(sent, total);
  }
}

function* split(bytes: Uint8Array): Iterable<Uint8Array> {
  // The pieces share memory with the original, which must not change while it is being sent.
  // subarray() stops at the end, so the last piece may be shorter.
  for (let at = 0; at < bytes.length; at += PIECE_BYTES) yield bytes.subarray(at, at + PIECE_BYTES);
}

function joinHeaders(received: Record<string, string | string[] | undefined>): Record<string, string> {
  const headers: Record<string, string> = {};
  for (const [name, value] of Object.entries(received)) {
    // Lower case lets unpack() find its headers. Repeated values are joined: a=1 and b=2 become
    // "a=1, b=2".
    if (value !== undefined) headers[name.toLowerCase()] = Array.isArray(value) ? value.join(', ') : value;
  }
  return headers;
}

function joinBytes(pieces: Uint8Array[]): Uint8Array {
  // Adds up the lengths first, so that the body is allocated once. Pieces of 3 and 2 bytes give 5
  // and are copied to positions 0 and 3.
  const body = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    body.set(piece, at);
    at += piece.length;
  }
  return body;
}

function isCertificateFailure(error: Error & { code?: string }): boolean {
  // Matches codes such as DEPTH_ZERO_SELF_SIGNED_CERT and ERR_TLS_CERT_ALTNAME_INVALID, but not
  // ECONNREFUSED. An error without a code is no certificate failure.
  return /CERT|SELF_SIGNED|UNABLE_TO_VERIFY|ALTNAME/.test(error.code ?? '');
}
