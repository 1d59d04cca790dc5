/*
 * Runs the call answers against a started sandbox, with one person as the client and another
 * acting directly on the sandbox's calls. It follows the caller's request as it appears, is
 * withdrawn and appears again.
 */
import { expect, test } from 'vitest';
import { Scope } from '#core/scope.ts';
import { requestCallEntry } from '#realtime/calls/call_entry.ts';
import { callWire as wire } from '#realtime/calls/wire.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { openSandboxGateway } from '#testing/sandbox_gateway.ts';
import { callIdOf, priceOf } from '../calls/private_calls.ts';
import { startSandbox } from '../start_sandbox.ts';

test('picking up is free while the caller waits, and refused once the caller has given up', async () => {
  const sandbox = releaseAfterTest(await startSandbox());
  const [one, other] = sandbox.world.people.all;
  const gateway = openSandboxGateway(releaseAfterTest(new Scope()), sandbox, one!);
  const id = callIdOf(other!);
  const price = async () => (await requestCallEntry(gateway, id)).price;
  const ask = (key: string) => {
    const params = { [wire.key]: key, [wire.id]: id, [wire.withVideo]: false };
    return gateway.request({ kind: 'signed', path: wire.openPath, params }, () => 'asked');
  };
  const wait = () => sandbox.calls.ask({ key: 'theirs', from: other!, to: one!, withVideo: false });

  // With no coins, a call can only go through while it is free.
  one!.coins = 0;
  wait();
  expect(await price()).toBe(0);
  sandbox.calls.takeBack('theirs');
  // This must come before the next price request, which would show a real price and clear the
  // record of the free one.
  await expect(ask('late')).rejects.toMatchObject({ code: 24004 });
  expect(await price()).toBe(priceOf(other!));
  // The free record is used up, so the empty purse decides.
  await expect(ask('poor')).rejects.toMatchObject({ code: 24003 });
  wait();
  expect(await ask('in time')).toBe('asked');
});
