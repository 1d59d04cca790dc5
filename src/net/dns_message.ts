const HEADER = 12;
const TYPE_A = 1;
const CLASS_IN = 1;

/** Writes a recursive query for the IPv4 addresses of a host. */
export function writeDnsQuery(host: string): Uint8Array {
  const labels = host.split('.').flatMap((label) => {
    const bytes = new TextEncoder().encode(label);
    if (bytes.length === 0 || bytes.length > 63) throw new RangeError(`not a host name: ${host}`);
    return [bytes.length, ...bytes];
  });
  const [high = 0, low = 0] = crypto.getRandomValues(new Uint8Array(2));
  return Uint8Array.from([high, low, 1, 0, 0, 1, 0, 0, 0, 0, 0, 0, ...labels, 0, 0, TYPE_A, 0, CLASS_IN]);
}

/** Whether a reply has the identifier of the query and repeats its question. */
export function isReplyTo(query: Uint8Array, reply: Uint8Array): boolean {
  const compared = (at: number) => at < 2 || at === 4 || at === 5 || at >= HEADER;
  return reply.length >= query.length && query.every((byte, at) => !compared(at) || reply[at] === byte);
}

/** The IPv4 addresses of a reply, without duplicates. Stops at the first malformed or truncated record. */
export function readDnsAddresses(reply: Uint8Array): string[] {
  if (reply.length < HEADER) return [];
  const view = new DataView(reply.buffer, reply.byteOffset, reply.length);
  const found = new Set<string>();
  let at = HEADER;
  for (let left = view.getUint16(4); left > 0 && at < reply.length; left--) at = endOfName(reply, at) + 4;
  for (let left = view.getUint16(6); left > 0 && at < reply.length; left--) {
    at = endOfName(reply, at);
    if (at + 10 > reply.length) break;
    const length = view.getUint16(at + 8);
    const data = reply.subarray(at + 10, at + 10 + length);
    if (view.getUint16(at) === TYPE_A && length === 4 && data.length === 4) found.add(data.join('.'));
    at += 10 + length;
  }
  return [...found];
}

function endOfName(reply: Uint8Array, start: number): number {
  let at = start;
  while (at < reply.length) {
    const length = reply[at]!;
    if (length === 0) return at + 1;
    if (length >= 0xc0) return at + 2; // a pointer to an earlier name
    at += length + 1;
  }
  return at;
}
