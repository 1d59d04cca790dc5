/*
 * Follows one notice from the sandbox server through the connection holder and the user channel to
 * a listener. The texts and the 'missed' event go into one list, so their order is checked too.
 */
import { expect, test, vi } from 'vitest';
import { asTextOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { NodeWebSockets } from '#host/web_sockets.ts';
import { personalChannel } from '#sandbox/answers/account.ts';
import { startSandbox } from '#sandbox/sandbox.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { openSandboxGateway } from '#testing/sandbox_gateway.ts';
import { pushKinds } from './pushed_messages.ts';
import { RealtimeConnectionHolder } from './realtime_connection_holder.ts';
import { RealtimeLog } from './realtime_log.ts';
import { UserChannel } from './user_channel.ts';

test('a pushed message reaches its listener', async () => {
  const sandbox = releaseAfterTest(await startSandbox());
  const scope = releaseAfterTest(new Scope());
  const person = sandbox.world.people.find('10001')!;
  const gateway = openSandboxGateway(scope, sandbox, person);
  // An object that is not null counts as a sign-in, so the holder starts to connect as soon as it
  // is built.
  const session = new ValueHolder<object | null>({});
  const log = new RealtimeLog({ sendTelemetryKeyValue: console.log });
  const realtime = scope.own(
    new RealtimeConnectionHolder(session, { gateway, webSocket: new NodeWebSockets(), log }),
  );
  const pushes = scope.own(new UserChannel(realtime, new ValueHolder(personalChannel(person)), log));
  const heard: unknown[] = [];
  pushes.listen(
    pushKinds.notice,
    (message) => asTextOrNull(message['text']),
    (text) => heard.push(text),
  );
  pushes.missed.listen(() => heard.push('missed'));
  // The first 'missed' tells that the channel is open. A notice pushed before that would not be
  // delivered, because a new subscription does not bring what was published earlier.
  await vi.waitFor(() => expect(heard).toEqual(['missed']), 5000);
  sandbox.switches.push(person.id, { kind: pushKinds.notice, text: '晚上好' });
  await vi.waitFor(() => expect(heard).toEqual(['missed', '晚上好']));
});
