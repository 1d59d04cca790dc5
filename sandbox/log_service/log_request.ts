/*
 * Checks an upload of log records by the rules of the log service and turns it into plain objects
 * of texts. `readLogRequest` examines the headers, the signature, the address and then the body,
 * and the first broken rule ends it with a `LogRefusal` that carries the HTTP status and the error
 * code. The body is unpacked, decoded as protobuf and flattened to one object for each log.
 * Nothing is stored here, so a refusal never leaves half a batch behind.
 */
import { createHash, createHmac, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { inflateSync } from 'node:zlib';
import protobuf from 'protobufjs';

export interface LogAccess {
  readonly project: string;
  readonly store: string;
  readonly accessId: string;
  readonly accessSecret: string;
}

/** The service's answer to a request that it refuses. */
export class LogRefusal extends Error {
  override readonly name = 'LogRefusal';

  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

const CLOCK_TOLERANCE_MS = 15 * 60_000;
const MAX_BATCH_BYTES = 10 * 1024 * 1024;
const MAX_VALUE_BYTES = 1024 * 1024;

/**
 * The field numbers identify the fields in the bytes, so they must agree with the sender's. A log
 * without `Time` fails to decode, although `readGroup` does not return the time.
 */
const groupType = protobuf
  .parse(
    `syntax = "proto2";
    message Pair { required string Key = 1; required string Value = 2; }
    message Log { required uint32 Time = 1; repeated Pair Contents = 2; optional fixed32 TimeNs = 4; }
    message LogGroup {
      repeated Log Logs = 1;
      optional string Topic = 3;
      optional string Source = 4;
      repeated Pair LogTags = 6;
    }`,
    { keepCase: true },
  )
  .root.lookupType('LogGroup');

interface Pair {
  readonly Key: string;
  readonly Value: string;
}

/** Reads the records of a request. Refuses the whole request if it breaks a rule of the service. */
export function readLogRequest(request: IncomingMessage, body: Buffer, access: LogAccess) {
  // The signature covers the `content-md5` header and not the body. Only together with this
  // comparison of header and body does it vouch for the records.
  checkHeaders(request, body);
  checkSignature(request, access);
  const [path = ''] = (request.url ?? '').split('?', 1);
  // The dot makes the project match as a whole label: `event` does not accept a host that starts
  // with `events.`.
  if (!request.headers.host?.startsWith(`${access.project}.`)) {
    throw new LogRefusal(404, 'ProjectNotExist', 'the project does not exist');
  }
  if (request.method !== 'POST' || path !== `/logstores/${access.store}/shards/lb`) {
    throw new LogRefusal(404, 'LogStoreNotExist', `nothing can be written to ${path}`);
  }
  return readGroup(unpack(request, body));
}

function checkHeaders({ headers }: IncomingMessage, body: Buffer): void {
  // The comparison is exact, so an MD5 sum in lower-case hex is refused too.
  const expected: readonly (readonly [name: string, value: string, code: string])[] = [
    ['content-type', 'application/x-protobuf', 'InvalidContentType'],
    ['content-md5', createHash('md5').update(body).digest('hex').toUpperCase(), 'InvalidContentMD5'],
    ['x-log-apiversion', '0.6.0', 'InvalidAPIVersion'],
    ['x-log-signaturemethod', 'hmac-sha1', 'InvalidSignatureMethod'],
  ];
  for (const [name, value, code] of expected) {
    if (headers[name] !== value) throw new LogRefusal(400, code, `${name}: expected ${value}`);
  }
  const offMs = Math.abs(Date.now() - Date.parse(headers.date ?? ''));
  // A missing date gives NaN, and NaN is not greater than the tolerance. Without this line such a
  // request would pass.
  if (Number.isNaN(offMs)) throw new LogRefusal(400, 'InvalidDateFormat', 'date: expected a time in GMT');
  if (offMs > CLOCK_TOLERANCE_MS) throw new LogRefusal(400, 'RequestTimeExpired', 'the clock is wrong');
}

function checkSignature({ method, url = '', headers }: IncomingMessage, access: LogAccess): void {
  const [, id, given = ''] = /^LOG ([^:]+):(.+)$/.exec(headers.authorization ?? '') ?? [];
  if (id !== access.accessId) throw new LogRefusal(401, 'Unauthorized', 'the access id is unknown');
  const [path = '', query] = url.split('?', 2);
  // Node gives header names in lower case. Sorting makes the signed text independent of the order
  // in which they were sent.
  const own = Object.keys(headers)
    .filter((name) => /^x-(log|acs)-/.test(name))
    .sort()
    .map((name) => `${name}:${headers[name]}`);
  // The query is sorted as well: `/x?b=2&a=1` is signed as `/x?a=1&b=2`.
  const resource = query ? `${path}?${query.split('&').sort().join('&')}` : path;
  const { 'content-md5': sum, 'content-type': type, date } = headers;
  const text = [method, sum, type, date, ...own, resource].join('\n');
  const expected = createHmac('sha1', access.accessSecret).update(text).digest();
  const bytes = Buffer.from(given, 'base64');
  // `timingSafeEqual` throws if the lengths differ, so a signature that is not 20 bytes long must
  // be caught first.
  if (bytes.length !== expected.length || !timingSafeEqual(bytes, expected)) {
    throw new LogRefusal(401, 'SignatureNotMatch', `the signature is not over ${JSON.stringify(text)}`);
  }
}

/** Decompresses the body. */
function unpack({ headers }: IncomingMessage, body: Buffer): Buffer {
  const packing = headers['x-log-compresstype'];
  if (packing !== undefined && packing !== 'deflate') {
    throw new LogRefusal(400, 'InvalidCompressType', `x-log-compresstype: ${packing} is not known here`);
  }
  // A missing header gives NaN, which passes the limit but equals no length, so the request ends
  // as `InvalidBodyRawSize`.
  const size = Number(headers['x-log-bodyrawsize']);
  if (size > MAX_BATCH_BYTES) throw new LogRefusal(400, 'PostBodyTooLarge', 'a batch holds 10 MB at most');
  let bytes = body;
  try {
    // The header is only the sender's claim. `maxOutputLength` stops a small body from growing
    // past the limit while it is unpacked.
    if (packing) bytes = inflateSync(body, { maxOutputLength: MAX_BATCH_BYTES });
  } catch {
    throw new LogRefusal(400, 'PostBodyUncompressError', 'the batch cannot be unpacked');
  }
  if (bytes.length !== size) {
    throw new LogRefusal(400, 'InvalidBodyRawSize', `x-log-bodyrawsize: expected ${bytes.length}`);
  }
  return bytes;
}

function readGroup(bytes: Buffer): Record<string, string>[] {
  try {
    const { Logs, LogTags } = groupType.decode(bytes) as unknown as {
      Logs: readonly { readonly Contents: readonly Pair[] }[];
      LogTags: readonly Pair[];
    };
    // Each record receives the tags of the group. The contents come later and win: a tag `page=a`
    // and a content `page=b` give `b`.
    return Logs.map(({ Contents }) => Object.fromEntries([...LogTags, ...Contents].map(readPair)));
  } catch (error) {
    throw new LogRefusal(400, 'PostBodyInvalid', `the batch cannot be read: ${error}`);
  }
}

function readPair({ Key, Value }: Pair): [string, string] {
  // Counts bytes and not characters: a Chinese character usually takes three, so about 350,000 of
  // them are too many. `readGroup` turns the error into a refusal of the whole batch.
  if (Buffer.byteLength(Value) > MAX_VALUE_BYTES) throw new Error(`${Key} is larger than 1 MB`);
  return [Key, Value];
}
