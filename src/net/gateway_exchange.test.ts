/*
 * Runs exchanges with a real origin manager and retry budget against scripted HTTP clients and a
 * fake clock. The helper `call` starts an exchange at once and turns its outcome and duration into
 * one text, such as "b after 5 s". Fake timers must therefore be on before `call`, and each test
 * moves the clock past the expected end before it awaits the reply.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { HttpAnswer } from '#platform/http_answer.ts';
import {
  type HttpClient,
  HttpError,
  type HttpRequest,
  type HttpResponse,
  type NetworkKind,
} from '#platform/platform.ts';
import type { GatewayCall } from './gateway.ts';
import { GatewayExchange } from './gateway_exchange.ts';
import { OriginManager } from './origin_manager.ts';
import { RetryBudget } from './retry_budget.ts';

afterEach(() => {
  vi.useRealTimers();
});

/** A network whose hosts reply after the given milliseconds; a host without a time never replies. */
function slowHosts(replyAfterMs: Record<string, number>) {
  const send = ({ url, signal }: HttpRequest) =>
    new Promise<HttpResponse>((resolve, reject) => {
      const { hostname, pathname } = new URL(url);
      // Probes fail, so an endpoint that was taken out of the pool stays out, and the pool shows
      // at the end which one was dropped.
      if (pathname === '/auok') return reject(new HttpError('unreachable', false, 'no'));
      const ms = replyAfterMs[hostname];
      // Compares with undefined because 0 is a valid time: that host replies at once.
      if (ms !== undefined) {
        setTimeout(() => resolve(new HttpAnswer(200, {}, new TextEncoder().encode(hostname))), ms);
      }
      // Without this, an attempt to a silent host would stay pending even after the exchange
      // cancels it.
      signal?.addEventListener('abort', () => reject(new HttpError('aborted', true, 'given up')));
    });
  return { send };
}

type Options = Partial<GatewayCall> & { network?: NetworkKind; domains?: string[] };

/** Sends a call to a service with the hosts a and b. */
function call(http: HttpClient, { network: kind = 'wifi', domains = ['a', 'b'], ...call }: Options) {
  const network = new ValueHolder<NetworkKind>(kind);
  const origins = new OriginManager(http, () => {});
  onTestFinished(() => origins.release());
  const point = { addresses: [], scheme: 'https', port: 443, point: '', direct: false };
  origins.installServiceMap(new Map([['api', { ...point, domains }]]));
  const needs = {
    http,
    origins,
    connectivity: { network },
    budget: new RetryBudget(),
    clientInfo: '',
    signing: { keyArray: new Uint8Array(48), signText: '0123456789abcdef', version: 'v1.0' },
  };
  const startedAt = Date.now();
  // Both outcomes become text right here, so a failure while the clock advances is not an
  // unhandled rejection. Rounding down makes 5000 to 5999 ms read as "5 s".
  const reply = new GatewayExchange(needs, { kind: 'plain', path: 'x', ...call }, 'api', null)
    .reply()
    .then(
      (answer) => answer.text(),
      (error) => error.kind,
    )
    .then((end) => `${end} after ${Math.floor((Date.now() - startedAt) / 1000)} s`);
  return { reply, origins, network };
}

// Host a ranks first and is asked at 0 s. At 5 s a repeatable call drops it from the pool if there
// is another host, and sends again. In the second case a still wins at 7 s, though b is now
// preferred. In the third, a is asked twice and its first reply arrives at 7 s, before the second
// could at 12 s. The last case makes one attempt only.
test.each<[string, Options, Record<string, number>, string, string]>([
  ['the other endpoint is asked too', { repeatable: true }, { b: 0 }, 'b after 5 s', 'b'],
  ['the silent one still counts', { repeatable: true }, { a: 7000 }, 'a after 7 s', 'b'],
  ['the only one stays in use', { repeatable: true, domains: ['a'] }, { a: 7000 }, 'a after 7 s', 'a'],
  ['what must not be repeated waits', {}, { a: 7000, b: 0 }, 'a after 7 s', 'a'],
])('when an endpoint stays silent, %s', async (_, options, replyAfterMs, expected, trusted) => {
  vi.useFakeTimers();
  const { reply, origins } = call(slowHosts(replyAfterMs), options);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await reply).toBe(expected);
  // With a limit of 0 this still succeeds, because an endpoint in the pool is returned before any
  // timer starts.
  const { baseUrl } = await origins.pool.awaitPoolEndpoint('api', { timeoutMs: 0 });
  expect(baseUrl).toBe(`https://${trusted}/`);
});

// Both hosts refuse at once and leave the pool, so the third attempt waits for a return. The pool
// caps that wait at 10 s; without a network and with nothing running, the exchange allows only 3
// s.
test.each<[NetworkKind, string]>([
  ['wifi', 'unreachable after 10 s'],
  ['none', 'unreachable after 3 s'],
])(
  'waits for a dead service to return, and not for long without a network: %s',
  async (network, expected) => {
    vi.useFakeTimers();
    const { reply } = call(
      { send: () => Promise.reject(new HttpError('unreachable', false, 'no')) },
      { network },
    );
    await vi.advanceTimersByTimeAsync(20_000);
    expect(await reply).toBe(expected);
  },
);

// The second attempt, at 5 s, is refused and empties the pool. Waits of 10 s then end at 15 s and
// 25 s, and each is followed by another because the first attempt still runs. The third is under
// way when the network returns at 4 + 25 = 29 s. That makes five attempts of the six allowed.
test('goes out soon after the network is back, though its first attempt still hangs', async () => {
  vi.useFakeTimers();
  let away = false;
  let calls = 0;
  const send = ({ url, signal }: HttpRequest) =>
    new Promise<HttpResponse>((resolve, reject) => {
      if (away) return reject(new HttpError('unreachable', false, 'no'));
      const probe = url.endsWith('/auok');
      // Probes are answered without being counted, so the first real request is the one that
      // hangs.
      if (probe || calls++ > 0) resolve(new HttpAnswer(200, {}, new TextEncoder().encode('IAMOK')));
      signal?.addEventListener('abort', () => reject(new HttpError('aborted', true, 'given up')));
    });
  const { reply, origins, network } = call({ send }, { repeatable: true, domains: ['a'] });
  await vi.advanceTimersByTimeAsync(4000);
  away = true;
  network.value = 'none';
  await vi.advanceTimersByTimeAsync(25_000);
  away = false;
  network.value = 'wifi';
  origins.wakeProbes();
  // Goes beyond the call's default limit of one minute, so that a failure would settle the reply
  // too.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await reply).toBe('IAMOK after 29 s');
});
