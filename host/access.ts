import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { LINE_PROTOCOL } from '#platform/remote.ts';

/** The longest that browsers keep a cookie: 400 days. It is given anew whenever the page is opened. */
const COOKIE_MAX_AGE_S = 400 * 24 * 60 * 60;

/**
 * Who may speak with the host. Every page and every user of the machine can reach the port. The page is for
 * whoever knows the key of its address, or has the cookie that came with it; everything else is for the page
 * that was served in this run, which shows the run's token.
 */
export class Access {
  readonly token = randomBytes(32).toString('hex');
  /** Where the page is, with the key. */
  readonly address: string;
  /** Sent along with the page. Other ports see it too, so its name says whose it is. */
  readonly cookie: string;
  private readonly hosts: readonly string[];
  private readonly cookieName: string;

  constructor(
    port: number,
    private readonly key: string,
  ) {
    this.address = `http://127.0.0.1:${port}/?key=${key}`;
    this.cookieName = `porchlight-${port}`;
    this.cookie = `${this.cookieName}=${key}; Max-Age=${COOKIE_MAX_AGE_S}; Path=/; HttpOnly; SameSite=Strict`;
    this.hosts = ['127.0.0.1', 'localhost'].map((name) => new URL(`http://${name}:${port}`).host);
  }

  /** Asked under our own name, by no foreign page's script. */
  isOwn({ headers }: IncomingMessage): boolean {
    if (!this.hosts.includes(headers.host ?? '')) return false;
    return headers.origin === undefined || headers.origin === `http://${headers.host}`;
  }

  knowsKey({ url = '', headers }: IncomingMessage): boolean {
    const cookies = (headers.cookie ?? '').split(/; */).map((cookie) => cookie.split('='));
    const given = [
      new URLSearchParams(url.split('?')[1]).get('key'),
      ...cookies.filter(([name]) => name === this.cookieName).map(([, value]) => value),
    ];
    return given.some((key) => isSame(key ?? '', this.key));
  }

  allowsFile(request: IncomingMessage, token: string): boolean {
    return this.isOwn(request) && isSame(token, this.token);
  }

  /** A browser always names the origin of a socket, and the token is its second protocol. */
  allowsLine(request: IncomingMessage): boolean {
    const [protocol, token = ''] = (request.headers['sec-websocket-protocol'] ?? '').split(/, */);
    const named = request.headers.origin !== undefined && protocol === LINE_PROTOCOL;
    return named && this.isOwn(request) && isSame(token, this.token);
  }
}

/** Takes as long for a wrong text as for a right one. */
function isSame(text: string, secret: string): boolean {
  const given = Buffer.from(text);
  const expected = Buffer.from(secret);
  return given.length === expected.length && timingSafeEqual(given, expected);
}
