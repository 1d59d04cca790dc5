/*
 * Checks when a gateway on demand opens its inner gateway, which requests it holds back and what
 * it releases. The inner gateway passes each call's path to `read`, so the results tell which
 * calls got through and in which order.
 */
import { expect, test, vi } from 'vitest';
import { Gateway, type GatewayCall, type GatewayError } from './gateway.ts';
import { GatewayOnDemand } from './gateway_on_demand.ts';

class PathGateway extends Gateway {
  readonly release = vi.fn();

  override async request<T>({ path }: GatewayCall, read: (data: unknown) => T): Promise<T> {
    return read(path);
  }
}

const call = (path: string): GatewayCall => ({ kind: 'plain', path });

test("sends only the first page's requests until the start has settled", async () => {
  const settled = Promise.withResolvers<void>();
  const gateway = new GatewayOnDemand(async () => new PathGateway(), settled.promise);
  const answered: string[] = [];
  // Not awaited here: it cannot finish before `settled` resolves further down.
  const later = gateway.request(call('other'), (path) => answered.push(String(path)));
  await gateway.request({ ...call('first'), forFirstPage: true }, (path) => answered.push(String(path)));
  expect(answered).toEqual(['first']);
  settled.resolve();
  await later;
  expect(answered).toEqual(['first', 'other']);
});

test('opens once for all requests, tries again after a failure, and releases what it opened', async () => {
  const opened = new PathGateway();
  // The rejection replaces the first implementation, so every opening fails until the mock gets a
  // new value.
  const open = vi.fn(async () => opened).mockRejectedValue(new Error('no such file'));
  const gateway = new GatewayOnDemand(open);
  expect(open).not.toHaveBeenCalled();

  // Resolves although the opening fails, and leaves the next request to open again.
  await gateway.prepare();
  const failure = await gateway.request(call('a'), String).catch((error: GatewayError) => error);
  expect(failure).toMatchObject({ name: 'GatewayError', kind: 'unreachable' });
  open.mockResolvedValue(opened);
  expect(await Promise.all([gateway.request(call('b'), String), gateway.request(call('c'), String)])).toEqual(
    ['b', 'c'],
  );
  // One opening by `prepare`, one by request a, and one that b and c share.
  expect(open).toHaveBeenCalledTimes(3);

  gateway.release();
  // The release runs in a `then` of the opened promise, so it needs one microtask to happen.
  await Promise.resolve();
  expect(opened.release).toHaveBeenCalledOnce();
});
