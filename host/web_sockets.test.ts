/*
 * Runs a real server and client on a free local port and moves the clock to imitate a sleep.
 */
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocketServer } from 'ws';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { NodeWebSockets } from './web_sockets.ts';

test('after a sleep a socket breaks at once, on both ends, without saying farewell', async () => {
  const server = new WebSocketServer({ host: '127.0.0.1', port: 0 });
  releaseAfterTest({ release: () => server.close() });
  await new Promise((resolve) => server.once('listening', resolve));
  // Listens before the client connects, or the event could be missed.
  const leftWith = new Promise((resolve) =>
    server.once('connection', (connection) => connection.once('close', resolve)),
  );
  const socket = new NodeWebSockets().open(`ws://127.0.0.1:${(server.address() as AddressInfo).port}`);
  const closed = new Promise((resolve) => socket.closed.listen(({ code }) => resolve(code)));
  await new Promise<void>((resolve) => socket.opened.listen(resolve));
  // Only Date.now jumps, by 60 seconds. Timers run on, so the next look finds the gap within about
  // a second.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  onTestFinished(() => void clock.mockRestore());
  // 1006 means that no close frame arrived, which is what terminate causes.
  expect([await closed, await leftWith]).toEqual([1006, 1006]);
});
