import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { LINE_PROTOCOL } from '#platform/remote.ts';

/**
 * Who may speak with the host: the page that it served itself in this run. Every page of the machine
 * can reach the port, so the names and the run's token decide.
 */
export class Access {
  readonly token = randomBytes(32).toString('hex');
  /** Where the page is, with a slash at its end. */
  readonly address: string;
  private readonly hosts: readonly string[];

  constructor(port: number) {
    this.address = `http://127.0.0.1:${port}/`;
    this.hosts = ['127.0.0.1', 'localhost'].map((name) => new URL(`http://${name}:${port}`).host);
  }

  /** For what every page may read: asked for under our own name, by no foreign page's script. */
  allowsPage({ headers }: IncomingMessage): boolean {
    if (!this.hosts.includes(headers.host ?? '')) return false;
    return headers.origin === undefined || headers.origin === `http://${headers.host}`;
  }

  allowsFile(request: IncomingMessage, token: string): boolean {
    return this.allowsPage(request) && this.isToken(token);
  }

  /** A browser always names the origin of a socket, and the token is its second protocol. */
  allowsLine(request: IncomingMessage): boolean {
    const [protocol, token = ''] = (request.headers['sec-websocket-protocol'] ?? '').split(/, */);
    const named = request.headers.origin !== undefined && protocol === LINE_PROTOCOL;
    return named && this.allowsPage(request) && this.isToken(token);
  }

  private isToken(text: string): boolean {
    const given = Buffer.from(text);
    const expected = Buffer.from(this.token);
    return given.length === expected.length && timingSafeEqual(given, expected);
  }
}
