/*
 * Checks the fake gateway itself: which answer a path gives, how failures reach the caller, and
 * how held answers interact with aborting. The reader passes data through unchanged, so the
 * results show just what the gateway delivered.
 */
import { expect, test } from 'vitest';
import { FakeGateway, refusal } from './fake_gateway.ts';

const call = (path: string, signal?: AbortSignal) => ({ kind: 'signed', path, signal }) as const;
const asIs = (data: unknown) => data;

test('answers by path, with data, a function or a refusal', async () => {
  const gateway = new FakeGateway({ name: 'Mia', twice: ({ params }: never) => params });
  gateway.answer('follow', refusal(13021, '已关注'));
  expect(await gateway.request(call('name'), asIs)).toBe('Mia');
  expect(await gateway.request({ ...call('twice'), params: { a: 1 } }, asIs)).toEqual({ a: 1 });
  await expect(gateway.request(call('follow'), asIs)).rejects.toMatchObject({ kind: 'refused', code: 13021 });
  await expect(gateway.request(call('other'), asIs)).rejects.toThrow('other');
  expect(gateway.paramsOf('twice')).toEqual([{ a: 1 }]);
});

test('holds answers back until released; an aborted call does not wait', async () => {
  const gateway = new FakeGateway({ name: 'Mia' });
  const held = gateway.hold('name');
  const leaving = new AbortController();
  const [waiting, left] = [
    gateway.request(call('name'), asIs),
    gateway.request(call('name', leaving.signal), asIs),
  ];
  // Both calls have already been sent and wait for the hold, since `request` runs up to its first
  // wait at once. The abort therefore ends a waiting call, not one that was cancelled beforehand.
  leaving.abort();
  await expect(left).rejects.toMatchObject({ kind: 'cancelled' });
  held.release();
  expect(await waiting).toBe('Mia');
});
