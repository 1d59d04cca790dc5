import { createSocket } from 'node:dgram';
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { NodeDatagrams } from '#host/datagrams.ts';
import type { LifecycleState } from '#platform/platform.ts';
import { timeReply } from '#sandbox/time/time_server.ts';
import { startUdpServer } from '#sandbox/udp_server.ts';
import {
  computeNtpClockOffset,
  encodeNtpRequest,
  readNtpTimestamp,
  writeNtpTimestamp,
} from './ntp_packet.ts';
import { NtpTimeService } from './ntp_time_service.ts';

const HOUR = 3_600_000;

let scope: Scope;
const lifecycle = { state: new ValueHolder<LifecycleState>('resumed') };

beforeEach(() => {
  scope = new Scope();
  lifecycle.state.value = 'resumed';
});
afterEach(() => {
  scope.release();
  vi.useRealTimers();
});

async function startServer(answer: (question: Buffer) => Buffer | undefined): Promise<string> {
  const server = await startUdpServer(answer);
  scope.own(() => void server.release());
  return `127.0.0.1:${server.port}`;
}

const openClock = (servers: readonly string[]) =>
  scope.own(new NtpTimeService(new NodeDatagrams(), lifecycle, servers));

/** Allows for a busy machine, on which one way may take much longer than the other. */
const aboutAnHour = (ms: number | null) => ms !== null && Math.abs(ms - HOUR) < 5000;

test('follows the service’s clock and measures again when the application returns to the foreground', async () => {
  let aheadMs = HOUR;
  const clock = openClock([await startServer((question) => timeReply(question, aheadMs))]);
  expect(clock.offsetMs.value).toBeNull();
  expect(aboutAnHour((await clock.serverTime()) - Date.now())).toBe(true);
  expect(aboutAnHour(clock.currentServerTime() - Date.now())).toBe(true);
  aheadMs = -HOUR;
  lifecycle.state.value = 'paused';
  lifecycle.state.value = 'resumed';
  await vi.waitFor(() => expect(clock.offsetMs.value).toBeLessThan(0));
});

test('measures again after the device’s clock was set, and keeps the last result when that fails', async () => {
  let aheadMs: number | null = HOUR;
  const server = await startServer((question) =>
    aheadMs === null ? undefined : timeReply(question, aheadMs),
  );
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const clock = openClock([server]);
  await clock.serverTime();
  aheadMs = -HOUR;
  vi.setSystemTime(Date.now() + 2 * HOUR);
  vi.advanceTimersByTime(5000);
  await vi.waitFor(() => expect(clock.offsetMs.value).toBeLessThan(0));

  aheadMs = null;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const measured = clock.syncClockWithNtpServers();
  await vi.advanceTimersByTimeAsync(5000);
  expect(aboutAnHour(-(await measured))).toBe(true);
  expect(clock.offsetMs.value).toBe(await measured);
});

test('until a time server replies, the dates of answers correct the clock, and never put an answer before its question', () => {
  vi.useFakeTimers({ now: 1_800_000_000_000 });
  const clock = openClock([]);
  let aheadMs = -120_000;
  /** How far the clock is behind the service's, after an answer that took so long there and back. */
  const behindAfter = (there: number, back: number) => {
    vi.advanceTimersByTime(there);
    const time = Math.floor((Date.now() + aheadMs) / 1000) * 1000;
    vi.advanceTimersByTime(back);
    clock.followAnswer({ time, age: there + back });
    expect(clock.currentServerTime()).toBeGreaterThanOrEqual(time);
    return Date.now() + aheadMs - clock.currentServerTime();
  };
  const behind = Array.from({ length: 30 }, (_, at) => behindAfter(30 + 170 * (at % 3), 30 + 90 * (at % 5)));
  expect(Math.min(...behind)).toBeGreaterThanOrEqual(0);
  expect(Math.max(...behind)).toBeLessThan(1500);
  expect(behind.at(-1)).toBeLessThan(200);

  vi.setSystemTime(Date.now() - HOUR); // the device's clock is set, the service's is not
  aheadMs += HOUR;
  expect(Date.now() + aheadMs - clock.currentServerTime()).toBe(behind.at(-1));
  vi.setSystemTime(Date.now() + 2 * HOUR);
  aheadMs -= 2 * HOUR;
  expect(Math.abs(behindAfter(50, 50))).toBeLessThan(1500);
});

test('a time server is more exact than the dates of answers, until the device’s clock is set', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const clock = openClock([await startServer((question) => timeReply(question, HOUR))]);
  await clock.serverTime();
  const date = { time: Date.now() - HOUR, age: 0 };
  clock.followAnswer(date);
  expect(aboutAnHour(clock.currentServerTime() - Date.now())).toBe(true);
  vi.setSystemTime(Date.now() + 2 * HOUR);
  clock.followAnswer(date);
  expect(Math.abs(clock.currentServerTime() - date.time)).toBeLessThan(2000);
});

test('a later measurement replaces an earlier one that is still running', async () => {
  let answers = 0;
  const late = await startServer((question) => (answers++ === 0 ? undefined : timeReply(question, HOUR)));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const clock = openClock([late]);
  await pause(20);
  await clock.syncClockWithNtpServers();
  await vi.advanceTimersByTimeAsync(5000); // the first one ends without a reply
  expect(aboutAnHour(clock.offsetMs.value)).toBe(true);
});

test('ignores invalid replies', async () => {
  const spoilt: ((reply: Buffer) => Buffer)[] = [
    (reply) => reply.subarray(0, 47),
    () => Buffer.alloc(0),
    (reply) => reply.fill(7, 24, 32), // answers another request
    (reply) => reply.fill((3 << 3) | 3, 0, 1), // sent by a client
    (reply) => reply.fill((3 << 6) | (3 << 3) | 4, 0, 1), // the server's clock is not set
    (reply) => reply.fill(0, 1, 2), // the server asks clients to stop
  ];
  const servers = await Promise.all(
    spoilt.map((spoil) => startServer((question) => spoil(timeReply(question, HOUR)!))),
  );
  servers.push(await startForger());
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const clock = openClock(servers);
  const result = clock.serverTime();
  await pause(100);
  await vi.advanceTimersByTimeAsync(5000);
  expect(Math.abs((await result) - Date.now())).toBeLessThan(100);
  expect(clock.offsetMs.value).toBeNull();
});

/** A server that never replies itself, while another port keeps sending valid replies. */
async function startForger(): Promise<string> {
  const forger = createSocket('udp4');
  scope.own(() => void forger.close());
  const server = createSocket('udp4');
  scope.own(() => void server.close());
  server.on('message', (question, { port }) => {
    scope.every(1, () => forger.send(timeReply(question, HOUR)!, port, '127.0.0.1'));
  });
  await new Promise<void>((resolve) => server.bind(0, '127.0.0.1', resolve));
  return `127.0.0.1:${server.address().port}`;
}

test('writes times as seconds since 1900 with a fraction', () => {
  const packet = new Uint8Array(48);
  writeNtpTimestamp(packet, 40, 2_208_988_800.5);
  expect([...packet.subarray(40, 45)]).toEqual([0x83, 0xaa, 0x7e, 0x80, 0x80]);
  expect(readNtpTimestamp(packet, 40)).toBeCloseTo(2_208_988_800.5, 6);
});

test.each([2026, 2037])('halves the round trip and drops the fraction, in %i', (year) => {
  const sentAt = Date.UTC(year);
  const request = encodeNtpRequest(sentAt);
  const reply = new Uint8Array(48);
  reply.set(request.subarray(40), 24);
  for (const at of [32, 40]) writeNtpTimestamp(reply, at, (sentAt + 51) / 1000 + 2_208_988_800);
  expect(computeNtpClockOffset(reply, sentAt + 51)).toBe(25);
});
