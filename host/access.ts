import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { CONNECTION_PROTOCOL } from '#platform/host_protocol.ts';

/**
 * Decides who may use the host. Every page and every user of this machine can reach its port. The page and its
 * scripts lie in a folder named by a secret key. Everything else needs the token of this run, which only a served
 * page has. No cookie holds either: browsers send a cookie to every port of a host, and so to foreign servers.
 */
export class Access {
  readonly token = randomBytes(32).toString('hex');
  /** The address of the page, including the key. */
  readonly address: string;
  private readonly hosts: readonly string[];

  constructor(
    port: number,
    private readonly key: string,
  ) {
    this.address = `http://127.0.0.1:${port}/${key}/`;
    this.hosts = ['127.0.0.1', 'localhost'].map((name) => new URL(`http://${name}:${port}`).host);
  }

  /** True for a request to this host's own name that no other site's script has sent. */
  isOwn({ headers }: IncomingMessage): boolean {
    if (!this.hosts.includes(headers.host ?? '')) return false;
    return headers.origin === undefined || headers.origin === `http://${headers.host}`;
  }

  knowsKey({ url = '' }: IncomingMessage): boolean {
    return isSame(url.split(/[/?]/)[1] ?? '', this.key);
  }

  allowsFile(request: IncomingMessage, token: string): boolean {
    return this.isOwn(request) && isSame(token, this.token);
  }

  /** A browser always sends the origin when it opens a socket. The token is the second protocol. */
  allowsConnection(request: IncomingMessage): boolean {
    const [protocol, token = ''] = (request.headers['sec-websocket-protocol'] ?? '').split(/, */);
    const named = request.headers.origin !== undefined && protocol === CONNECTION_PROTOCOL;
    return named && this.isOwn(request) && isSame(token, this.token);
  }
}

/** Compares in constant time, so that the duration reveals nothing about the secret. */
function isSame(text: string, secret: string): boolean {
  const given = Buffer.from(text);
  const expected = Buffer.from(secret);
  return given.length === expected.length && timingSafeEqual(given, expected);
}
