/*
 * Runs the gateway against a local sandbox service and checks what callers, listeners and the
 * service itself get to see. Each test starts with a new sandbox, token and host table, and its
 * gateways send through a wrapper that leads invented host names to local ports. Tests disturb the
 * service through the sandbox switches, and the gateway through the shared token, host table,
 * network and lifecycle values. The echo path shows what arrived; the add path counts how often a
 * change was carried out.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { readAppConfig } from '#data/app_config.ts';
import { NodeDatagrams } from '#host/datagrams.ts';
import type { HttpRequest, LifecycleState, NetworkKind } from '#platform/platform.ts';
import type { AnswersOf } from '#sandbox/gateway/answers.ts';
import { Refusal, refuse } from '#sandbox/gateway/refusal.ts';
import type { Sandbox } from '#sandbox/sandbox.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import type { Switches } from '#sandbox/switches.ts';
import { fakeHeldLocks } from '#testing/fake_window_locks.ts';
import { openHttpClient } from '#testing/http_client.ts';
import type { GatewayCall, RequestKind } from './gateway.ts';
import { ServiceGateway } from './service_gateway.ts';
import { texts } from './texts.ts';

const wire = {
  echo: 'test/echo',
  add: 'test/add',
  no: 'test/no',
  noReason: 'test/no_reason',
  signedOut: 'test/signed_out',
};
/**
 * Counts the add calls that the service carried out, including those whose reply was lost on the
 * way back. The answer to an add call is the new count, so the numbers also show the order of
 * calls.
 */
let added = 0;

const answers: AnswersOf = () => ({
  [wire.echo]: ({ params, visitor, headers }) => ({
    text: params.text('text'),
    texts: params.texts('texts'),
    person: visitor?.id ?? null,
    client: headers['user-agent'],
  }),
  [wire.add]: () => ++added,
  [wire.no]() {
    throw refuse(60012, '余额不足', { missing: 5 });
  },
  [wire.noReason]() {
    throw refuse(1, '');
  },
  [wire.signedOut]() {
    throw new Refusal(401, 401, '');
  },
});

const ALIVE = 'a.test';
/**
 * Has no entry in the host table until a test gives it one.
 */
const DEAD = 'dead.test';

let scope: Scope;
let sandbox: Sandbox;
let token: string;
/** All gateways of a test are in windows of one application. */
let holdWindowLock: ReturnType<typeof fakeHeldLocks>;
/** The local port of each host; a dead host has none. */
let hosts: Record<string, number>;
/**
 * The holders and the emitter outlive a single test. The network stays 'mobile' once the reconnect
 * test has set it, while the lifecycle ends that test as 'resumed' again.
 */
const network = new ValueHolder<NetworkKind>('wifi');
const restored = new Emitter<void>();
const lifecycle = new ValueHolder<LifecycleState>('resumed');
const sessionEnded = vi.fn();

beforeEach(async () => {
  scope = new Scope();
  sandbox = await startSandbox({ answers: [answers] });
  token = sandbox.sessions.open(sandbox.world.people.all[0]!);
  hosts = {
    [ALIVE]: sandbox.deployment.services.plain.port,
    'b.test': sandbox.deployment.services.plain.port,
  };
  holdWindowLock = fakeHeldLocks();
  added = 0;
  sessionEnded.mockClear();
});
afterEach(async () => {
  // Ends the fake timers of the reconnect test even when that test has failed.
  vi.useRealTimers();
  // The gateways go first, while the service they talk to still exists.
  scope.release();
  await sandbox.release();
});

/** Opens a gateway whose services are all at these hosts. */
function openGateway(domain: readonly string[] = [ALIVE], { signText }: { signText?: string } = {}) {
  const config = readAppConfig(sandbox.deployment);
  const real = openHttpClient(scope);
  const http = {
    send(request: HttpRequest) {
      const url = new URL(request.url);
      // The table is read at each send, so a test can move or revive a host after the gateway was
      // opened. A host without an entry gets port 1, where the tests count on nobody listening.
      url.port = String(hosts[url.hostname] ?? 1);
      url.hostname = '127.0.0.1';
      return real.send({ ...request, url: url.href });
    },
  };
  const gateway = new ServiceGateway({
    platform: {
      http,
      datagrams: new NodeDatagrams(),
      settings: { load: async () => new Map(), write: async () => {} },
      lifecycle: { state: lifecycle },
      connectivity: { network, restored },
    },
    config: {
      ...config,
      services: Object.fromEntries(
        Object.entries(config.services).map(([kind, entry]) => [kind, { ...entry, domain }]),
      ),
      signing: { ...config.signing, signText: signText ?? config.signing.signText },
    },
    session: { token: () => token, sessionEnded },
    identity: { deviceId: () => 'd1', clientInfo: () => '廊灯 1.0' },
    holdWindowLock,
  });
  return scope.own(gateway);
}

const asIs = (data: unknown) => data;
const echo: GatewayCall = { kind: 'signed', path: wire.echo, params: { text: 'x' }, repeatable: true };
/**
 * Leaves repeatable unset: the gateway does not repeat it after a lost reply, and without a list
 * of changes does not announce it as a change either.
 */
const add: GatewayCall = { kind: 'signed', path: wire.add };

test.each<[RequestKind, 'GET' | 'POST']>([
  ['plain', 'POST'],
  ['live', 'GET'],
  ['signed', 'POST'],
  ['chat', 'POST'],
  ['chat', 'GET'],
])('a %s %s sends parameters, session and client description', async (kind, method) => {
  // The space, the ampersand and the plus sign would be altered or would split the parameter if
  // they were sent without encoding.
  const params = { text: '你好 & 再见+1', texts: ['1', '2'], none: null };
  const answer = await openGateway().request({ kind, method, path: wire.echo, params }, asIs);
  // Header values cannot carry the Chinese characters, so these two arrive as six percent-encoded
  // UTF-8 bytes, while the space and the version stay as they are.
  expect(answer).toEqual({
    text: params.text,
    texts: params.texts,
    person: sandbox.world.people.all[0]!.id,
    client: '%E5%BB%8A%E7%81%AF 1.0',
  });
});

test('the service refuses a wrong signature', async () => {
  // Only the gateway's copy of the configuration gets this text; the sandbox goes on checking with
  // its own.
  const gateway = openGateway([ALIVE], { signText: '0123456789abcdef' });
  await expect(gateway.request(echo, asIs)).rejects.toMatchObject({ kind: 'refused', message: '签名不正确' });
});

test.each<[string, Partial<GatewayCall>, object]>([
  [
    'a refusal',
    { path: wire.no },
    { kind: 'refused', code: 60012, message: '余额不足', data: { missing: 5 } },
  ],
  ['a refusal without a reason', { path: wire.noReason }, { kind: 'refused', message: texts.refused }],
  [
    'the end of a session without a reason',
    { path: wire.signedOut },
    { kind: 'signedOut', message: texts.signedOut },
  ],
  ['no such path', { path: 'test/none' }, { kind: 'unexpected' }],
  ['an unreadable answer', { path: wire.add }, { kind: 'unreadable' }],
  ['a call given up', { signal: AbortSignal.abort() }, { kind: 'cancelled', cancelled: true }],
])('reports what went wrong: %s', async (_, call, failure) => {
  const gateway = openGateway();
  const failed = vi.fn();
  scope.own(gateway.failed.listen(failed));
  // This reader throws whenever it is reached. The refusals must therefore be recognized before
  // the data is read, or they would be reported as unreadable like the add call.
  const reading = gateway.request({ ...echo, ...call }, () => {
    throw new TypeError('no text');
  });
  await expect(reading).rejects.toMatchObject(failure);
  // The row of the call given up names no path and so keeps that of echo.
  expect(failed).toHaveBeenCalledExactlyOnceWith({
    path: call.path ?? wire.echo,
    error: expect.objectContaining(failure),
  });
});

test('a 401 ends only the session whose token was sent', async () => {
  const gateway = openGateway();
  // The list is evaluated from left to right: the old token is kept first, then its session is
  // closed at the sandbox.
  const [old] = [token, sandbox.sessions.close(token)];
  // The gateway takes the token before its first wait, so this call still carries the old one
  // although the token changes on the next line. The 401 must then be reported for the old token,
  // not for that of the next person.
  const late = gateway.request(echo, asIs);
  token = 'of the next person';
  await expect(late).rejects.toMatchObject({ kind: 'signedOut' });
  expect(sessionEnded).toHaveBeenCalledExactlyOnceWith(old, '登录已失效，请重新登录');
  // The current token is unknown to the sandbox, so this succeeds only because an anonymous call
  // sends none.
  expect(await gateway.request({ ...echo, anonymous: true }, asIs)).toMatchObject({ person: null });
});

test('rejects answers that are not from the service', async () => {
  const server = createServer((_, response) => response.end('<h1>Welcome to this hotel</h1>'));
  // Port 0 lets the system choose a free one, which the host table then takes over.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  scope.own(() => server.close());
  hosts[ALIVE] = (server.address() as AddressInfo).port;
  await expect(openGateway().request(echo, asIs)).rejects.toMatchObject({ kind: 'unreadable' });
});

test('uses another endpoint while one is dead, even for calls that must not be repeated', async () => {
  const gateway = openGateway([DEAD, ALIVE]);
  // The dead host is listed first, but a connection that never opened cannot have carried out the
  // change, so going on to the other host is no repeat. A double execution would show as a gap in
  // 1, 2.
  expect([await gateway.request(add, asIs), await gateway.request(add, asIs)]).toEqual([1, 2]);
});

test('requests that change the same thing go out one after the other', async () => {
  const gateway = openGateway();
  const slow = gateway.request({ ...echo, changes: ['name', 'age'] }, asIs);
  // Nothing has been awaited since the call was made, so the delay is in place before the sandbox
  // can receive it.
  sandbox.switches.delay(wire.echo, 150);
  const leaving = new AbortController();
  const left = gateway.request({ ...add, changes: ['name'], signal: leaving.signal }, asIs);
  const waiting = gateway.request({ ...echo, changes: ['name'] }, asIs);
  const last = gateway.request({ ...add, changes: ['name'] }, asIs);
  // The person changes while calls are still waiting; each of them must keep the token it was made
  // with.
  token = sandbox.sessions.open(sandbox.world.people.all[1]!);
  leaving.abort();
  await expect(left).rejects.toMatchObject({ kind: 'cancelled' });
  // Shares no key with the slow call and so passes it. The answer 1 also shows that the call given
  // up was never sent.
  expect(await gateway.request({ ...add, changes: ['place'] }, asIs)).toBe(1);
  // Only the slow echo has arrived; the waiting one is still held back.
  expect(sandbox.switches.count(wire.echo)).toBe(1);

  await slow;
  // The last call queues behind the waiting echo, not just behind the slow one, so the count has
  // not moved yet.
  expect(added).toBe(1);
  // It belongs to the person who was signed in when it was made.
  expect(await waiting).toMatchObject({ person: sandbox.world.people.all[0]!.id });
  expect(await last).toBe(2);
});

test('a request that sets something replaces earlier ones that still wait', async () => {
  const gateway = openGateway();
  sandbox.switches.delay(wire.echo, 150);
  const running = gateway.request({ ...echo, changes: ['name'], replaces: true }, asIs);
  // The first call must have reached the service, or it would itself still be waiting and could be
  // replaced.
  await vi.waitFor(() => expect(sandbox.switches.count(wire.echo)).toBe(1));
  const replaced = gateway.request({ ...add, changes: ['name'], replaces: true }, asIs);
  // This call also sets the age, which the last one does not, so the last one must not replace it.
  // Both are carried out in order and answer 1 and 2.
  const other = gateway.request({ ...add, changes: ['name', 'age'], replaces: true }, asIs);
  const last = gateway.request({ ...add, changes: ['name'], replaces: true }, asIs);
  await expect(replaced).rejects.toMatchObject({ kind: 'cancelled' });
  await running;
  expect([await other, await last]).toEqual([1, 2]);
});

test('a change waits for an earlier one of another window', async () => {
  // Both gateways get the same window lock from the setup, which makes them two windows of one
  // application.
  const [one, other] = [openGateway(), openGateway()];
  sandbox.switches.delay(wire.echo, 150);
  const earlier = one.request({ ...echo, changes: ['name', 'age'] }, asIs);
  await vi.waitFor(() => expect(sandbox.switches.count(wire.echo)).toBe(1));
  // Names the keys in the opposite order, which must not leave the two windows waiting for each
  // other.
  const later = other.request({ ...add, changes: ['age', 'name'] }, asIs);
  await earlier;
  expect(added).toBe(0);
  await later;
});

test('a change that has waited for another still has all of its time', async () => {
  const gateway = openGateway();
  // The delay is longer than the 1000 ms of the second call. If its time ran while it waited its
  // turn, it would fail before being sent.
  sandbox.switches.delay(wire.echo, 1500);
  const slow = gateway.request({ ...echo, changes: ['name'] }, asIs);
  expect(await gateway.request({ ...add, changes: ['name'], timeoutMs: 1000 }, asIs)).toBe(1);
  await slow;
});

test.each<[string, Partial<GatewayCall>, number]>([
  ['a question', { repeatable: true }, 0],
  ['a repeatable change', { repeatable: true, changes: ['name'] }, 2],
  ['what must not be repeated', { repeatable: false }, 2],
  ['what is not worth repeating', { repeatable: false, changes: [] }, 0],
])('tells other windows of changes only: %s', async (_, call, times) => {
  const gateway = openGateway();
  const changed = vi.fn();
  scope.own(gateway.changed.listen(changed));
  // Two stands for one event before the call and one after it. A given list decides by its length,
  // so the empty list yields 0 although repeatable is false; without a list, repeatable false is
  // enough to yield 2.
  await gateway.request({ ...add, ...call }, asIs);
  expect(changed).toHaveBeenCalledTimes(times);
});

test('tells the date of each answer, but not that of an old one that a proxy may have kept', async () => {
  const gateway = openGateway();
  const dated = vi.fn();
  scope.own(gateway.dated.listen(dated));
  const began = Date.now();
  sandbox.switches.delay(wire.echo, 50);
  await gateway.request(echo, asIs);
  // The answer to a GET must add no second event.
  await gateway.request({ ...echo, kind: 'chat', method: 'GET' }, asIs);
  expect(dated).toHaveBeenCalledOnce();
  const { time, age } = dated.mock.calls[0]![0];
  // The date header has whole seconds, hence the remainder 0. The age runs from before the request
  // was sent, so it includes the delay of 50 ms; 40 leaves room for inexact timers.
  expect([time % 1000, Math.abs(time - began) < 2000, age > 40]).toEqual([0, true, true]);
});

test("fails within the call's own time when all endpoints are dead", async () => {
  const gateway = openGateway([DEAD]);
  // Turning the failure into a value makes the race succeed, and the test fail, if this call ends
  // first. It also keeps a later rejection from going unhandled.
  const patient = gateway.request({ ...add, timeoutMs: 6000 }, asIs).catch(() => 'the patient one');
  const hasty = gateway.request({ ...add, timeoutMs: 300 }, asIs);
  await expect(Promise.race([hasty, patient])).rejects.toMatchObject({ kind: 'unreachable' });
});

test.each([
  [
    'a change of network',
    () => {
      network.value = 'mobile';
    },
  ],
  ['the return of the network', () => restored.emit()],
  [
    'the return of the person',
    () => {
      // The state is already 'resumed', so it has to be left before a return can happen.
      lifecycle.value = 'hidden';
      lifecycle.value = 'resumed';
    },
  ],
])('reconnects at once after %s', async (_, change) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }); // keeps probes from running by themselves
  const gateway = openGateway([DEAD]);
  const answer = gateway.request(add, asIs);
  // This has to pass in real time, so that the first attempt fails before the host comes to life.
  await pause(100);
  hosts[DEAD] = hosts[ALIVE]!;
  change();
  expect(await answer).toBe(1);
});

test('repeats a call after a lost reply only when it is repeatable', async () => {
  const gateway = openGateway([ALIVE, 'b.test']);
  sandbox.switches.drop(wire.echo);
  // The first reply is lost, so this answer comes from a repeat.
  expect(await gateway.request(echo, asIs)).toMatchObject({ text: 'x' });
  sandbox.switches.drop(wire.add);
  await expect(gateway.request(add, asIs)).rejects.toMatchObject({ kind: 'unreachable' });
  // The service did carry out the change although the caller saw a failure; a repeat would have
  // made it 2.
  expect(added).toBe(1);
});

// The numbers are the least share of calls that must succeed and the most requests per call that
// the service may see. Losing one reply in twenty costs about 50 repeats in 1000 calls, a load
// near 1.05, and 0.999 allows one failed call. When nothing is answered, a full budget of 8
// repeats adds only 0.008.
test.each<[string, (switches: Switches) => void, number, number]>([
  ['one in twenty', (switches) => switches.loseReplies(0.05), 0.999, 1.1],
  ['all but those to probes', (switches) => switches.drop(wire.echo, Number.POSITIVE_INFINITY), 0, 1.2],
])('limits repeats while replies are lost: %s', async (_, disturb, succeeding, load) => {
  const gateway = openGateway([ALIVE, 'b.test']);
  disturb(sandbox.switches);
  const calls = 1000;
  let succeeded = 0;
  const callOften = async () => {
    for (let left = calls / 10; left > 0; left--) {
      await gateway.request(echo, asIs).then(
        () => succeeded++,
        () => {},
      );
    }
  };
  // Ten loops run side by side with 100 calls each, so the calls compete for one budget.
  await Promise.all(Array.from({ length: 10 }, callOften));
  expect(succeeded / calls).toBeGreaterThanOrEqual(succeeding);
  expect(sandbox.switches.count(wire.echo) / calls).toBeLessThanOrEqual(load);
});
