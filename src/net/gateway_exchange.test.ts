import { afterEach, expect, test, vi } from 'vitest';
import { HttpAnswer } from '#platform/http_answer.ts';
import { HttpError, type HttpRequest, type HttpResponse } from '#platform/platform.ts';
import type { GatewayCall } from './gateway.ts';
import { GatewayExchange } from './gateway_exchange.ts';
import { OriginManager } from './origin_manager.ts';
import { RetryBudget } from './retry_budget.ts';

afterEach(() => {
  vi.useRealTimers();
});

/** Replies after the host's time in milliseconds; a host without one stays silent. */
function slowHosts(replyAfterMs: Record<string, number>) {
  const send = ({ url, signal }: HttpRequest) =>
    new Promise<HttpResponse>((resolve, reject) => {
      const { hostname, pathname } = new URL(url);
      if (pathname === '/auok') return reject(new HttpError('unreachable', false, 'no'));
      const ms = replyAfterMs[hostname];
      if (ms !== undefined) {
        setTimeout(() => resolve(new HttpAnswer(200, {}, new TextEncoder().encode(hostname))), ms);
      }
      signal?.addEventListener('abort', () => reject(new HttpError('aborted', true, 'given up')));
    });
  return { send };
}

test.each<[string, Partial<GatewayCall>, Record<string, number>, string]>([
  ['the other endpoint is asked too', { repeatable: true }, { b: 0 }, 'b after 5 s'],
  ['the silent one still counts', { repeatable: true }, { a: 7000, b: 9000 }, 'a after 7 s'],
  ['what must not be repeated waits', {}, { a: 7000, b: 0 }, 'a after 7 s'],
])('when an endpoint stays silent, %s', async (_, call, replyAfterMs, expected) => {
  vi.useFakeTimers();
  const http = slowHosts(replyAfterMs);
  const origins = new OriginManager(http, () => {});
  const point = { addresses: [], scheme: 'https', port: 443, point: '', direct: false };
  origins.installServiceMap(new Map([['api', { ...point, domains: ['a', 'b'] }]]));
  const needs = {
    http,
    origins,
    budget: new RetryBudget(),
    clientInfo: '',
    signing: { keyArray: new Uint8Array(48), signText: '0123456789abcdef', version: 'v1.0' },
  };
  const startedAt = Date.now();
  const reply = new GatewayExchange(needs, { kind: 'plain', path: 'x', ...call }, 'api', null)
    .reply()
    .then((answer) => `${answer.text()} after ${Math.floor((Date.now() - startedAt) / 1000)} s`);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await reply).toBe(expected);
  origins.release();
});
