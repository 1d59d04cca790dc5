/*
 * Tests the address lookup against real UDP servers on the loopback address, and the reading of
 * replies against bytes built by hand. The servers answer truthfully, with no address, or with
 * replies spoiled in one particular way, and the lookup has to settle on one address. The second
 * half needs no network: small helpers put together a header, a question and records, which are
 * then cut or combined.
 */
import { createSocket } from 'node:dgram';
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '#core/scope.ts';
import { NodeDatagrams } from '#host/datagrams.ts';
import { dnsReply } from '#sandbox/resolver/dns_server.ts';
import { startUdpServer } from '#sandbox/udp_server.ts';
import { lookupHostAddress } from './dns_lookup.ts';
import { readDnsAddresses } from './dns_message.ts';

let scope: Scope;

beforeEach(() => {
  scope = new Scope();
});
afterEach(() => {
  // Restored here so that a test that fails halfway does not leave fake timers to the next one.
  vi.useRealTimers();
  scope.release();
});

async function startServer(answer: (question: Buffer) => Buffer | undefined): Promise<string> {
  const server = await startUdpServer(answer);
  scope.own(() => void server.release());
  return `127.0.0.1:${server.port}`;
}

const saying = (address: string | null) => startServer((question) => dnsReply(question, address));
const lookUp = (servers: readonly string[]) =>
  lookupHostAddress(new NodeDatagrams(), servers, 'pelk.example');

test('returns the address that most servers give', async () => {
  const servers = await Promise.all([
    saying('10.6.6.6'),
    saying('10.0.0.1'),
    saying(null),
    saying('10.0.0.1'),
  ]);
  expect(await lookUp(servers)).toBe('10.0.0.1');
  expect(await lookUp([servers[2]!])).toBeNull();
});

test('ignores replies from other servers and to other questions', async () => {
  const forged = createSocket('udp4');
  scope.own(() => void forged.close());
  const forger = createSocket('udp4');
  scope.own(() => void forger.close());
  // This socket receives the question but has the other one reply, so the answer is right in
  // everything except the port it comes from.
  forger.on('message', (question, { port }) => {
    scope.every(1, () => forged.send(dnsReply(question, '10.6.6.6'), port, '127.0.0.1'));
  });
  await new Promise<void>((resolve) => forger.bind(0, '127.0.0.1', resolve));

  const servers = await Promise.all([
    startServer((question) => dnsReply(question, '10.6.6.6').fill(question[0]! ^ 1, 0, 1)), // another identifier
    startServer((question) => dnsReply(question, '10.6.6.6').fill('q', 13, 14)), // another host
    startServer((question) => dnsReply(question, '10.6.6.6').subarray(0, question.length - 1)),
    saying('10.0.0.1'),
  ]);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const found = lookUp([...servers, `127.0.0.1:${forger.address().port}`]);
  // This pause comes from Node's timer module and stays real, giving the datagrams time to arrive.
  // The lookup's own timeouts are faked and run out in the next step without a wait.
  await pause(100);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await found).toBe('10.0.0.1');
});

/**
 * The 12 bytes of a DNS header: identifier, flags of a reply, then four counts of two bytes each.
 * Only the low byte of a count is filled in, so 255 is the highest.
 */
const header = (questions: number, answers: number) => [
  1,
  2,
  0x81,
  0x80,
  0,
  questions,
  0,
  answers,
  0,
  0,
  0,
  0,
];
const name = [1, 0x61, 0]; // "a"
const question = [...name, 0, 1, 0, 1];
/**
 * The name is a pointer to offset 12, just after the header. Where a case has no question, that is
 * the record itself, so a reader that followed the pointer would go round in circles.
 */
const record = (type: number, data: number[]) => [
  0xc0,
  12,
  0,
  type,
  0,
  1,
  0,
  0,
  0,
  9,
  0,
  data.length,
  ...data,
];
/**
 * Type 5 is an alias (CNAME); its data is the name "b", not an address.
 */
const alias = record(5, [1, 0x62, 0]);

// Damaged replies must give an empty list, not an error. A whole address record has 16 bytes:
// dropping the last leaves three of the four address bytes, and keeping 8 ends it within the time
// to live. In the name without an end, 63 announces more letters than follow.
test.each<[string, number[], string[]]>([
  [
    'an alias before the address',
    [...header(1, 2), ...question, ...alias, ...record(1, [10, 0, 0, 1])],
    ['10.0.0.1'],
  ],
  [
    'one address twice',
    [...header(0, 2), ...record(1, [9, 9, 9, 9]), ...record(1, [9, 9, 9, 9])],
    ['9.9.9.9'],
  ],
  ['an alias alone', [...header(1, 1), ...question, ...alias], []],
  ['an IPv6 address', [...header(0, 1), ...record(28, Array(16).fill(1))], []],
  ['cut off within the address', [...header(0, 1), ...record(1, [10, 0, 0, 1]).slice(0, -1)], []],
  ['cut off within a record', [...header(0, 1), ...record(1, [10, 0, 0, 1]).slice(0, 8)], []],
  ['a name without an end', [...header(1, 1), 63, 63, 63], []],
  ['more records promised than there are', [...header(255, 255), ...question], []],
  ['no whole header', [1, 2, 3], []],
])('reads the addresses of a reply: %s', (_, bytes, addresses) => {
  expect(readDnsAddresses(Uint8Array.from(bytes))).toEqual(addresses);
});
