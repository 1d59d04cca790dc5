/*
 * Checks, in a sandbox started anew for each test, that an unlisted host can be called between the
 * `begin` and the `end` of an offer, and that `end` both withdraws the pending call and makes the
 * next one fail.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Scope } from '#core/scope.ts';
import { callWire as wire } from '#realtime/calls/wire.ts';
import { openSandboxGateway } from '#testing/sandbox_gateway.ts';
import { callIdOf } from '../calls/private_calls.ts';
import type { Sandbox } from '../sandbox.ts';
import { startSandbox } from '../start_sandbox.ts';

let scope: Scope;
let sandbox: Sandbox;

beforeEach(async () => {
  scope = new Scope();
  sandbox = await startSandbox();
});
afterEach(async () => {
  scope.release();
  await sandbox.release();
});

test('a host can be called while they accept calls, whether listed or not', async () => {
  const { rooms, world } = sandbox;
  const [me] = world.people.all;
  me!.coins = 1000;
  const gateway = openSandboxGateway(scope, sandbox, me!);
  const room = world.rooms.all.find(
    ({ host }) => !rooms.offers.listed.includes(host) && !sandbox.sessions.has(host),
  )!;
  // A function rather than one promise, because the same request is sent once during the offer and
  // once after it.
  const ask = () => {
    const params = { [wire.key]: 'a', [wire.id]: callIdOf(room.host), [wire.withVideo]: false };
    return gateway.request({ kind: 'signed', path: wire.openPath, params }, () => 'asked');
  };
  rooms.offers.begin(room);
  expect([await ask(), rooms.offers.of(room)]).toEqual(['asked', expect.any(Object)]);
  rooms.offers.end(room);
  // No await separates this from `end`, so the earlier call has to be gone synchronously.
  expect(sandbox.calls.asks(me!, room.host)).toBe(false);
  await expect(ask()).rejects.toThrow('不接通话');
  expect(rooms.offers.of(room)).toBeNull();
});
