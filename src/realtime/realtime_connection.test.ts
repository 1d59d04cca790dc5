/*
 * Exercises the connection, its holder and the user channel against a sandbox server, and against
 * a fake socket where silence and pauses have to be timed. One list per application gathers both
 * the texts and the 'missed' events, so a comparison covers content and order at once. Tests that
 * push to an application first wait for its opening 'missed', since a new subscription brings
 * nothing published earlier. Each test starts its own sandbox, so stopped servers and changed keys
 * do not reach the next test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { delay } from '#core/delay.ts';
import { Emitter } from '#core/emitter.ts';
import { type JsonMap, requiredText } from '#core/json.ts';
import type { JsonValue } from '#core/json_value.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { NodeWebSockets } from '#host/web_sockets.ts';
import type { PlatformSocket, SocketClosed } from '#platform/platform.ts';
import { personalChannel } from '#sandbox/answers/account.ts';
import { readCommands, writeReply } from '#sandbox/realtime/frames.ts';
import type { Sandbox } from '#sandbox/sandbox.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import { reportKeys } from '#telemetry/wire.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { openSandboxGateway } from '#testing/sandbox_gateway.ts';
import { pushKinds } from './pushed_messages.ts';
import { RealtimeConnection } from './realtime_connection.ts';
import { RealtimeConnectionHolder } from './realtime_connection_holder.ts';
import { RealtimeLog } from './realtime_log.ts';
import { UserChannel } from './user_channel.ts';
import { connectionWire } from './wire.ts';

/**
 * The timeout has to exceed the longest pause between attempts, 5 seconds. The short interval
 * catches brief states, such as the empty list of connections after a cut.
 */
const WAIT = { timeout: 10_000, interval: 5 };

let sandbox: Sandbox;

beforeEach(async () => {
  sandbox = releaseAfterTest(await startSandbox());
});

/** The parts of one person's application that receive pushed messages. */
function openApplication(personId = '10001') {
  const scope = releaseAfterTest(new Scope());
  const person = sandbox.world.people.find(personId)!;
  const gateway = openSandboxGateway(scope, sandbox, person);
  const session = new ValueHolder<object | null>({});
  const channel = new ValueHolder<string | null>(personalChannel(person));
  const reports: unknown[] = [];
  // Keeps the reported values, so that tests can check what was logged and what was not.
  const log = new RealtimeLog({ sendTelemetryKeyValue: (_, values) => reports.push(values) });
  const webSocket = new NodeWebSockets();
  const realtime = scope.own(new RealtimeConnectionHolder(session, { gateway, webSocket, log }));
  const pushes = scope.own(new UserChannel(realtime, channel, log));

  const heard: string[] = [];
  const read = (message: JsonMap) => requiredText(message, 'text');
  pushes.listen(pushKinds.notice, read, (text) => heard.push(text));
  pushes.missed.listen(() => heard.push('missed'));
  return { session, channel, realtime, pushes, heard, reports };
}

type Application = ReturnType<typeof openApplication>;

/**
 * Compares the whole list, so a duplicate or an unexpected entry before the awaited one makes the
 * wait fail.
 */
const hears = ({ heard }: Application, expected: readonly string[]) =>
  vi.waitFor(() => expect(heard).toEqual(expected), WAIT);

/**
 * Accepts more than texts, so that a test can send a notice that the reader refuses.
 */
const push = (text: JsonValue, personId = '10001') =>
  sandbox.switches.push(personId, { kind: pushKinds.notice, text });

test('delivers a pushed message whole, and drops an unreadable one without logging its text', async () => {
  const application = openApplication();
  await hears(application, ['missed']);
  push('晚上好 🌙');
  push(['秘密']); // the reader expects a text
  // This kind is not in pushKinds, so the user channel drops the message before a listener sees
  // it.
  sandbox.switches.push('10001', { kind: 'foreign', text: '秘密' });
  // A bare text is valid JSON but not an object, so decodeChannelPayload returns null.
  sandbox.switches.push('10001', '秘密');
  // The byte 0xff cannot occur in UTF-8, so the strict decoder throws before any JSON is read.
  sandbox.realtime.channels.publish('$user:10001', Uint8Array.of(0xff, 0xfe, 0x7b));
  // Messages arrive in order, so once this one is heard, the four before it have been dealt with.
  push('后来');
  await hears(application, ['missed', '晚上好 🌙', '后来']);
  const { reports } = application;
  // The log combines drops into few reports, so this looks for the word and not for a count.
  expect(JSON.stringify(reports)).toContain('dropped');
  expect(JSON.stringify(reports)).not.toContain('秘密');
});

test('stops at the sign-out, and the next person receives only their own messages', async () => {
  const application = openApplication();
  await hears(application, ['missed']);
  application.session.value = null;
  application.channel.value = null;
  push('太晚了');
  await vi.waitFor(() => expect(sandbox.realtime.connected).toEqual([]), WAIT);
  // Two different objects count as two sign-ins. The second cancels the attempt of the first, so
  // only one connection is left at the end.
  application.session.value = {};
  application.session.value = {}; // before the first connection has opened
  application.channel.value = '$user:10001';
  // The second 'missed' comes from the new connection's subscription. The text pushed after the
  // sign-out is not recovered, since this subscription has no earlier position to continue from.
  await hears(application, ['missed', 'missed']);
  push('欢迎回来');
  push('别人的', '10002');
  await hears(application, ['missed', 'missed', '欢迎回来']);
  expect(sandbox.realtime.connected).toHaveLength(1);
});

test('listeners share a channel, and leaving one while it opens leaves nothing behind', async () => {
  const { realtime, channel } = openApplication();
  // The connection is created asynchronously, so this comes early enough to keep the personal
  // channel from being subscribed. Only 'news' is followed later.
  channel.value = null;
  const connection = await vi.waitUntil(() => realtime.connection.peek(), WAIT);
  const heard: string[] = [];
  const listen = (name: string) =>
    connection.subscribeChannel('news', {
      onMessage: ({ text }) => heard.push(`${name}: ${text}`),
      onMissed: () => heard.push(`${name} begins`),
    });
  // Leaves while the subscription is still opening. The channel is removed from the map, so the
  // next listener opens a fresh one.
  listen('left at once')();
  const leaveFirst = listen('first');
  listen('second');
  await vi.waitFor(() => expect(heard).toEqual(['first begins', 'second begins']), WAIT);
  // One connection that follows 'news' once: the two listeners share it, and the abandoned
  // subscription is gone.
  expect(sandbox.realtime.connected.map(({ following }) => [...following])).toEqual([['news']]);

  sandbox.realtime.channels.publish('news', '{"text":"1"}');
  await vi.waitFor(() => expect(heard.slice(2)).toEqual(['first: 1', 'second: 1']), WAIT);
  // The second listener still listens to the channel's messages, so the subscription stays open.
  leaveFirst();
  sandbox.realtime.channels.publish('news', '{"text":"2"}');
  await vi.waitFor(() => expect(heard.slice(4)).toEqual(['second: 2']), WAIT);
});

test('delivers messages that were published while the server was away', async () => {
  const application = openApplication();
  await hears(application, ['missed']);
  const { realtime } = sandbox;
  await realtime.stop();
  push('一');
  push('二');
  await realtime.start();
  // There is no second 'missed' here, because the server's history still held both messages and
  // the subscription recovered them.
  await hears(application, ['missed', '一', '二']);

  await realtime.stop();
  push('三');
  // Without the history the server cannot fill the gap. The subscription reports that it was not
  // recovered, so 'missed' takes the place of the third text.
  realtime.channels.forgetHistory();
  await realtime.start();
  await hears(application, ['missed', '一', '二', 'missed']);
});

test('finds a server that has moved', async () => {
  const application = openApplication();
  await hears(application, ['missed']);
  await sandbox.realtime.stop();
  push('一');
  // The client keeps trying the old address until the third failure. Then its token is emptied, so
  // it requests the connection info again and with it the new address. The subscription survives
  // this, so the message is recovered.
  await sandbox.realtime.start(0);
  await hears(application, ['missed', '一']);
});

test('renews expired and refused tokens', async () => {
  const { tokens } = sandbox.realtime;
  tokens.lifetimeMs = 1000;
  const application = openApplication();
  await hears(application, ['missed']);
  const [connected] = sandbox.realtime.connected;
  const entries = () => sandbox.switches.count(connectionWire.path);
  await vi.waitFor(() => expect(entries()).toBe(2), WAIT);
  // The second request renewed the token on the open connection; it did not reconnect.
  expect(sandbox.realtime.connected).toEqual([connected]);

  await delay(1000); // the channel's token has expired too by now
  sandbox.realtime.cut();
  push('一');
  await hears(application, ['missed', '一']);

  // Tokens issued so far are now refused, for the connection as well as for the channel.
  tokens.changeKey();
  sandbox.realtime.cut();
  push('二');
  // A refused channel gets a new subscription, which requests a new token but has no position to
  // recover from. So the second text is not delivered, and 'missed' is heard in its place.
  await hears(application, ['missed', '一', 'missed']);
  push('三');
  await hears(application, ['missed', '一', 'missed', '三']);
  const failures = (application.reports as JsonMap[]).filter((report) => report[reportKeys.code] === -999);
  // Both kinds of failure share the code -999, and the server's own code follows the colon.
  // Neither their order nor further failures matter here.
  expect(failures.map((report) => report[reportKeys.message])).toEqual(
    expect.arrayContaining(['subscribe: 109', 'refused: 103']),
  );
});

test('reopens a silent connection, with growing pauses and without giving up', async () => {
  vi.useFakeTimers();
  let reachable = true;
  const tries: number[] = [];
  // Stands in for the platform's socket and notes the time of each attempt.
  const open = (): PlatformSocket => {
    tries.push(Date.now());
    const [opened, received, closed] = [
      new Emitter(),
      new Emitter<Uint8Array>(),
      new Emitter<SocketClosed>(),
    ];
    // Answers each frame as if it were the connect command, which is enough because no channel is
    // subscribed here.
    const send = (frame: Uint8Array | string) => {
      const { id } = readCommands(Buffer.from(frame))[0]!;
      received.emit(
        writeReply({ id, connect: { client: '1', expires: false, ttl: 0, ping: 25, pong: true } }),
      );
    };
    // Waits for a timer, because the listeners are attached only after this function has returned
    // the socket.
    setTimeout(() => (reachable ? opened.emit() : closed.emit({ code: 1006, reason: 'no network' })));
    return { opened, received, closed, send, close() {} };
  };
  const info = { [connectionWire.address]: 'ws://realtime.test', [connectionWire.token]: 'token' };
  const connected = vi.fn();
  releaseAfterTest(
    new RealtimeConnection({
      gateway: new FakeGateway({ [connectionWire.path]: info }),
      webSocket: { open },
      log: new RealtimeLog({
        sendTelemetryKeyValue: (_, { message }) => message === 'connected' && connected(),
      }),
    }),
  );
  await vi.advanceTimersByTimeAsync(30_000);
  expect([tries.length, connected.mock.calls.length]).toEqual([1, 1]);

  // The flag affects only later attempts. The open socket stays silent although its reply
  // announced a ping every 25 seconds, so the client has to give it up by itself.
  reachable = false; // without closing the connection
  await vi.advanceTimersByTimeAsync(66_000);
  // Leaves out the gap between the first two attempts, which contains the time the connection was
  // open. With attempts at 0, 35, 35.3 and 36 seconds, the pauses would be 0.3 and 0.7 seconds.
  const pauses = tries.slice(2).map((at, number) => at - tries[number + 1]!);
  expect(pauses[0]).toBeLessThan(1000);
  expect(Math.max(...pauses)).toBeGreaterThan(2000);
  expect(Math.max(...pauses)).toBeLessThanOrEqual(5100);

  reachable = true;
  // The longest pause is 5 seconds, so at least one attempt falls into this time.
  await vi.advanceTimersByTimeAsync(5100);
  expect(connected).toHaveBeenCalledTimes(2);
});

test('delivers every message once and in order while the connection is cut repeatedly', async () => {
  const application = openApplication();
  await hears(application, ['missed']);
  const { realtime } = sandbox;
  let sent = 0;
  const begin = performance.now();
  const timer = setInterval(() => {
    // Catches up when the timer fires late: 10 ms after the beginning, the loop has sent messages
    // 1 to 5.
    while (sent < (performance.now() - begin) / 2) push(String(++sent)); // 500 per second
  }, 2);

  const away: number[] = [];
  for (let cut = 0; cut < 30; cut++) {
    await delay(20 + Math.random() * 100);
    const cutAt = performance.now();
    realtime.cut();
    // The cut has to be seen first; otherwise the next wait could be met by the old connection.
    await vi.waitFor(() => expect(realtime.connected).toEqual([]), WAIT);
    await vi.waitUntil(() => realtime.connected.some(({ following }) => following.size > 0), WAIT);
    away.push(performance.now() - cutAt);
  }
  clearInterval(timer);
  const all = Array.from({ length: sent }, (_, at) => String(at + 1));
  await vi.waitFor(() => expect(application.heard.at(-1)).toBe(all.at(-1)), WAIT);
  // Only the opening 'missed' is skipped. A later one would be in the list too and fail the
  // comparison, so each cut must have been recovered.
  expect(application.heard.slice(1)).toEqual(all);
  // Index 15 of the 30 sorted times is the upper of the two middle ones. A few slow reconnections
  // therefore do not fail the test.
  const median = away.sort((one, other) => one - other)[15]!;
  expect(median).toBeLessThan(1000);
}, 60_000);
