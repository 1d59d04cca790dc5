/*
 * Runs one HTTP server on the loopback address and shares it among handlers, each mounted under
 * the first segment of the path. For a request, the server looks up the handler by that segment,
 * passes it the rest of the path and awaits it, so that a thrown error or a rejected promise ends
 * as an answer with status 500. Handlers collect a request with `readBody` and answer with
 * `sendText` or `sendJson`.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

/** `path` is the part after the mounted name, without the leading slash and the query. */
export type HttpHandler = (
  request: IncomingMessage,
  response: ServerResponse,
  path: string,
) => void | Promise<void>;

export interface HttpServer {
  readonly port: number;
  /** `http://127.0.0.1:PORT` */
  readonly origin: string;
  /** Passes requests for all addresses below `/NAME` to the handler. */
  mount(name: string, handler: HttpHandler): void;
  release(): Promise<void>;
}

/** Starts a server on the loopback address. Port 0 chooses a free one. */
export async function startHttpServer(port = 0): Promise<HttpServer> {
  const handlers = new Map<string, HttpHandler>();
  const server = createServer(async (request, response) => {
    // `/media/a/b.png?w=2` gives the name `media` and the path `a/b.png`. A handler that needs the
    // query reads it from `request.url`.
    const [, name = '', path = ''] = /^\/([^/?]*)\/?([^?]*)/.exec(request.url ?? '') ?? [];
    const handler = handlers.get(name);
    try {
      if (handler) await handler(request, response, path);
      else sendText(response, 404, 'nothing here');
    } catch (error) {
      console.error(`sandbox: ${request.method} /${name}/${path}`, error);
      // After the headers are sent the status can no longer change, so the connection is cut and
      // the client sees a broken answer instead of a complete one.
      if (response.headersSent) response.destroy();
      else sendText(response, 500, 'the sandbox failed, see its output');
    }
  });
  // A port in use is reported by the `error` event and not thrown by `listen`, so both outcomes
  // must settle the promise.
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  const { port: chosen } = server.address() as AddressInfo;
  return {
    port: chosen,
    origin: `http://127.0.0.1:${chosen}`,
    mount: (name, handler) => handlers.set(name, handler),
    release: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        // `close` waits for requests still in progress; ending their connections lets its callback
        // run.
        server.closeAllConnections();
      }),
  };
}

const MAX_BODY_BYTES = 16 * 1024 * 1024;

export async function readBody(request: IncomingMessage): Promise<Buffer> {
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of request as AsyncIterable<Buffer>) {
    size += piece.length;
    // Checked before the piece is kept, so the collected pieces never exceed the limit.
    if (size > MAX_BODY_BYTES) throw new Error(`a body of more than ${MAX_BODY_BYTES} bytes`);
    pieces.push(piece);
  }
  return Buffer.concat(pieces);
}

export function sendText(response: ServerResponse, status: number, text: string): void {
  response.writeHead(status, { 'content-type': 'text/plain; charset=utf-8' }).end(text);
}

export function sendJson(response: ServerResponse, status: number, json: unknown): void {
  response.writeHead(status, { 'content-type': 'application/json; charset=utf-8' }).end(JSON.stringify(json));
}
