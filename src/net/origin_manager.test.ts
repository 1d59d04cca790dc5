import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HttpAnswer } from '#platform/http_answer.ts';
import { HttpError, type HttpRequest } from '#platform/platform.ts';
import { OriginManager } from './origin_manager.ts';
import type { ServicePoint } from './service_point.ts';

const point = (...domains: string[]): ServicePoint => ({
  domains,
  addresses: [],
  scheme: 'https',
  port: 443,
  point: '',
  direct: false,
});

/** The hosts that reply. */
const alive = new Set<string>();
const asked: string[] = [];
const http = {
  async send({ url }: HttpRequest) {
    const { hostname } = new URL(url);
    asked.push(hostname);
    if (alive.has(hostname)) return new HttpAnswer(200, {}, new TextEncoder().encode('IAMOK'));
    throw new HttpError('unreachable', false, 'no route');
  },
};

const emptied = vi.fn();
let origins: OriginManager;

const first = (service: string) => origins.pool.awaitPoolEndpoint(service, { timeoutMs: 5000 });
const hostOfFirst = async (service: string) => new URL((await first(service)).baseUrl).hostname;

beforeEach(() => {
  vi.useFakeTimers();
  emptied.mockClear();
  alive.clear();
  origins = new OriginManager(http, emptied);
  asked.length = 0;
});
afterEach(() => {
  origins.release();
  vi.useRealTimers();
});

test('the next endpoint replaces a failed one until its origin answers a probe', async () => {
  origins.installServiceMap(new Map([['api', point('a', 'b')]]));
  origins.reportEndpointFailure(await first('api'));
  expect(await hostOfFirst('api')).toBe('b');
  alive.add('a');
  await vi.advanceTimersByTimeAsync(2000);
  expect(await hostOfFirst('api')).toBe('a');
  expect(emptied).not.toHaveBeenCalled();
});

test('a call waits for the first endpoint to return when all are dead, up to a time limit', async () => {
  origins.installServiceMap(new Map([['api', point('a')]]));
  origins.reportEndpointFailure(await first('api'));
  expect(emptied).toHaveBeenCalledExactlyOnceWith('api');
  const refused = expect(first('api')).rejects.toThrow('no endpoint for api');
  await vi.advanceTimersByTimeAsync(5000);
  await refused;
  const answered = hostOfFirst('api');
  alive.add('a');
  origins.wakeProbes();
  expect(await answered).toBe('a');
});

test('the pauses between probes grow from 2 to 30 seconds', async () => {
  origins.installServiceMap(new Map([['api', point('a')]]));
  const pauses: number[] = [];
  for (let seconds = 0, seen = 1; pauses.length < 31; ) {
    await vi.advanceTimersByTimeAsync(1000);
    seconds++;
    if (asked.length === seen) continue;
    seen = asked.length;
    pauses.push(seconds);
    seconds = 0;
  }
  expect(pauses).toEqual([...Array.from({ length: 29 }, (_, at) => at + 2), 30, 30]);
});

test('services on one host share its health, but their endpoints fail separately', async () => {
  origins.installServiceMap(
    new Map([
      ['api', point('a')],
      ['chat', point('a')],
    ]),
  );
  expect(asked).toEqual(['a']);
  origins.reportEndpointFailure(await first('api'));
  expect(await hostOfFirst('chat')).toBe('a');
});

test('new service points end the probes of removed origins and keep the state of the others', async () => {
  origins.installServiceMap(new Map([['api', point('a', 'b', 'c')]]));
  origins.reportEndpointFailure(await first('api'));
  origins.installServiceMap(new Map([['api', point('a', 'c')]]));
  expect(await hostOfFirst('api')).toBe('c');
  asked.length = 0;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(new Set(asked)).toEqual(new Set(['a', 'c']));
});
