/*
 * Decides whether a request was signed with keys that the storage issued, in either of two
 * protocols. The Authorization header selects the protocol; each check looks up the grant by the
 * id sent, tests the grant and the time, rebuilds the signed text from the request as it arrived
 * and compares the resulting HMAC. Nothing is stored between calls.
 */
import { createHash, createHmac, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

/** Temporary keys for one person's files. */
export interface Grant {
  readonly personId: string;
  readonly accessKeyId: string;
  readonly accessKeySecret: string;
  readonly securityToken: string;
  readonly expiration: number;
}

interface CheckedRequest {
  readonly request: IncomingMessage;
  readonly bucket: string;
  readonly key: string;
  readonly query: URLSearchParams;
  readonly grantOf: (accessKeyId: string) => Grant | undefined;
}

const CLOCK_TOLERANCE_MS = 15 * 60_000;

const hmac = (key: string, text: string) => createHmac('sha1', key).update(text);

/** Whether the request has a valid signature of either vendor. */
export function isSigned(checked: CheckedRequest): boolean {
  const { authorization = '' } = checked.request.headers;
  return authorization.startsWith('OSS ') ? isOssSigned(checked) : isCosSigned(checked);
}

function isOssSigned({ request, bucket, key, grantOf }: CheckedRequest): boolean {
  const { headers } = request;
  const [, id = '', given = ''] = /^OSS ([^:]+):(.+)$/.exec(headers.authorization ?? '') ?? [];
  const grant = grantOf(id);
  const date = String(headers['x-oss-date']);
  if (!grant || !isValid(grant, key, headers['x-oss-security-token'])) return false;
  // Written as a negated `<` so that an unreadable date, which parses to NaN, is refused too.
  if (!(Math.abs(Date.now() - Date.parse(date)) < CLOCK_TOLERANCE_MS)) return false;
  // Node gives header names in lower case; sorting makes the text independent of the order sent.
  const ossHeaders = Object.keys(headers)
    .filter((name) => name.startsWith('x-oss-'))
    .sort()
    .map((name) => `${name}:${headers[name]}\n`)
    .join('');
  const type = headers['content-type'] ?? '';
  const text = `${request.method}\n${headers['content-md5'] ?? ''}\n${type}\n${date}\n${ossHeaders}/${bucket}/${key}`;
  return equal(given, hmac(grant.accessKeySecret, text).digest('base64'));
}

function isCosSigned({ request, key, query, grantOf }: CheckedRequest): boolean {
  const { headers } = request;
  const given = Object.fromEntries(
    (headers.authorization ?? '').split('&').map((pair) => {
      const at = pair.indexOf('=');
      return [pair.slice(0, at), pair.slice(at + 1)];
    }),
  );
  const grant = grantOf(given['q-ak'] ?? '');
  if (!grant || !isValid(grant, key, headers['x-cos-security-token'])) return false;
  const [from, to] = (given['q-sign-time'] ?? '').split(';').map((seconds) => Number(seconds) * 1000);
  if (!(from! <= Date.now() && Date.now() <= to!)) return false;
  const parameters = new Map([...query].map(([name, value]) => [name.toLowerCase(), value]));
  // The list must name every query parameter, so none can go unsigned: `?uploadId=a&partNumber=2`
  // needs `partnumber;uploadid`.
  if (given['q-url-param-list'] !== [...parameters.keys()].sort().join(';')) return false;
  const pairs = (list: string, read: (name: string) => string) =>
    list
      .split(';')
      .filter(Boolean)
      .map((name) => `${name}=${encodeURIComponent(read(name))}`)
      .join('&');
  // The empty last item ends the joined text with a newline.
  const lines = [
    request.method!.toLowerCase(),
    `/${key}`,
    pairs(given['q-url-param-list'], (name) => parameters.get(name)!),
    pairs(given['q-header-list'] ?? '', (name) => String(headers[name])),
    '',
  ];
  const digest = createHash('sha1').update(lines.join('\n')).digest('hex');
  // The secret signs only the key time; the hex text of that result, not its bytes, is the key for
  // the final signature.
  const signKey = hmac(grant.accessKeySecret, given['q-key-time'] ?? '').digest('hex');
  const expected = hmac(signKey, `sha1\n${given['q-sign-time']}\n${digest}\n`).digest('hex');
  return equal(given['q-signature'] ?? '', expected);
}

/**
 * The slashes around the id keep a grant for person 4 from matching a key of person 42.
 */
const isValid = (grant: Grant, key: string, token: unknown) =>
  grant.securityToken === token && Date.now() < grant.expiration && key.includes(`/${grant.personId}/`);

function equal(given: string, expected: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(expected)];
  // `timingSafeEqual` throws for different lengths, so they are compared first.
  return a.length === b.length && timingSafeEqual(a, b);
}
