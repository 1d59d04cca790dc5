/*
 * Runs ServiceResolver against the sandbox's resolver servers while the test controls the clock.
 * Each test starts a resolver with startResolver, moves the fake time with pass, then compares the
 * requested paths with the ports reported through onChange. The stored map outlives a released
 * scope, so releasing the scope and starting again plays a second run of the program.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '#core/scope.ts';
import { type AppConfig, readAppConfig } from '#data/app_config.ts';
import { NodeDatagrams } from '#host/datagrams.ts';
import { HttpError, type HttpRequest, type SettingValue } from '#platform/platform.ts';
import type { Sandbox } from '#sandbox/sandbox.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import { openHttpClient } from '#testing/http_client.ts';
import { PelkHttpException } from './resolver_client.ts';
import { readServicePointFromConfig, type ServiceMap } from './service_point.ts';
import { ServiceResolver } from './service_resolver.ts';

let scope: Scope;
let sandbox: Sandbox;
let config: AppConfig;
/**
 * Serves as the settings storage of each resolver that a test starts, so it carries points from
 * one run to the next.
 */
let stored: Map<string, SettingValue>;
/** The requested paths, and whether the resolver servers can be reached. */
let asked: string[];
/**
 * When false, send throws after noting the path, so failed attempts are counted in asked too.
 */
let reachable: boolean;
/**
 * Requests sent but not yet settled; pass waits until there are none.
 */
let running: number;

beforeEach(async () => {
  scope = new Scope();
  sandbox = await startSandbox({ answers: [] });
  config = readAppConfig(sandbox.deployment);
  stored = new Map();
  asked = [];
  reachable = true;
  running = 0;
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  // The sandbox is already up at this point, so its start ran on the real clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
});
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  // The resolver and its HTTP client stop before the sandbox that they talk to.
  scope.release();
  await sandbox.release();
});

/**
 * Starts the resolver. Returns it with the ports that it has reported for the services; the deployment file
 * has port 1.
 */
async function startResolver({ development = true, servers = config.resolver.servers, unknown = '' } = {}) {
  const real = openHttpClient(scope);
  const ports: (readonly number[])[] = [];
  // Port 1 marks a point as coming from the deployment file, so any other port in a report was
  // learned from a server or from storage.
  const entries = Object.values(config.services).map((entry) => ({ ...entry, port: 1 }));
  // Added last, and the effective map keeps this order, so this service's port comes last in a
  // report.
  if (unknown) entries.push({ ...entries[0]!, name: unknown });
  const resolver = new ServiceResolver({
    http: {
      async send(request: HttpRequest) {
        asked.push(new URL(request.url).pathname);
        if (!reachable) throw new HttpError('unreachable', false, 'no route');
        running++;
        // Counts down on failure as well, or pass would wait for ever.
        return real.send(request).finally(() => running--);
      },
    },
    datagrams: new NodeDatagrams(),
    storage: {
      load: async () => stored,
      write: async (name, value) => void stored.set(name, value!),
    },
    settings: { ...config.resolver, servers },
    development,
    requested: new Map(entries.map((entry) => [entry.name, readServicePointFromConfig(entry)])),
    clientText: () => 'pelk-mobile@test',
    // Each report is reduced to its distinct ports: services that share one port give a single
    // number.
    onChange: (services: ServiceMap) =>
      ports.push([...new Set([...services.values()].map(({ port }) => port))]),
  });
  scope.own(resolver);
  await resolver.start();
  return { resolver, ports };
}

/** Advances the fake time, and lets the real sockets work after every step. */
async function pass(seconds: number, step = 1): Promise<void> {
  // A large step makes one jump: pass(3590, 3590) waits for the sockets once, pass(15, 5) three
  // times.
  for (let left = seconds; left > 0; left -= step) {
    await vi.advanceTimersByTimeAsync(step * 1000);
    // The pause comes before the check because work such as a DNS lookup is not counted in
    // running.
    do await pause(25);
    while (running > 0);
  }
}

test('finds its servers by DNS, asks them hourly and starts the next run with their answer', async () => {
  const servers = config.resolver.servers.map((server) => ({ ...server, connectAddress: '' }));
  const { ports } = await startResolver({ servers });
  const { port } = sandbox.deployment.services.plain;
  // The first tick, after one second, probes the servers; the second asks for the names.
  await pass(2);
  expect(asked).toEqual(['/v1/resolve', '/v1/resolve/multi']);
  expect(ports).toEqual([[1], [port]]);
  // The answer is now 3590 seconds old, just short of the 3600 of REFRESH_MS.
  await pass(3590, 3590);
  expect(asked).toHaveLength(2);
  // Passes the full hour, so one more request goes out. Its answer equals the last one, so nothing
  // is reported.
  await pass(15, 5);
  expect([asked.length, ports.length]).toEqual([3, 2]);

  scope.release();
  scope = new Scope();
  stored = new Map([['pelk_services', stored.get('services')!]]); // the key of an older version
  // No fake time passes here, so the port can only come from storage.
  expect((await startResolver()).ports).toEqual([[port]]);
  expect(stored.get('services')).toBe(stored.get('pelk_services'));
});

test('tries again every 30 seconds, and sooner when a service has no working endpoint', async () => {
  // The probe fails as well, so discoverServers falls back to all configured servers.
  reachable = false;
  const { resolver, ports } = await startResolver();
  const batches = () => asked.filter((path) => path === '/v1/resolve/multi').length;
  await pass(2);
  expect([batches(), ports]).toEqual([1, [[1]]]);
  resolver.requestRefresh();
  // Only 4 seconds have passed since the failed batch, less than MIN_PAUSE_MS, so the request for
  // a refresh has to wait.
  await pass(4);
  expect(batches()).toBe(1);
  await pass(2);
  expect(batches()).toBe(2);
  // The early batch cleared the refresh flag, so the 30 seconds count again from that batch, and
  // about 26 have passed.
  await pass(25, 25);
  expect(batches()).toBe(2);
  reachable = true;
  await pass(10);
  expect([batches(), ports]).toEqual([3, [[1], [sandbox.deployment.services.plain.port]]]);
});

test('keeps the point of a name that no server knows, and asks for it again', async () => {
  const { ports } = await startResolver({ unknown: 'unknown.test' });
  await pass(2);
  expect(ports.at(-1)).toEqual([sandbox.deployment.services.plain.port, 1]);
  // The missing name makes resolveBatch return false, so the next batch follows after 30 seconds,
  // not an hour: one probe and two batches.
  await pass(32, 8);
  expect(asked).toHaveLength(3);
});

test('keeps the stored point of a name that the servers no longer know', async () => {
  await startResolver();
  await pass(2);
  const { port } = sandbox.deployment.services.plain;
  // The first service keeps its name, so a batch still finds something and writes the store again.
  for (const service of Object.values(sandbox.deployment.services).slice(1)) service.name = 'gone.test';
  // The second round shows that the first wrote the old points back along with its partial answer.
  for (let run = 0; run < 2; run++) {
    scope.release();
    scope = new Scope();
    const { ports } = await startResolver();
    await pass(2);
    expect(ports).toEqual([[port]]);
  }
});

test('uses only the deployment file when there are no resolver servers', async () => {
  // Fills the storage, so that the next run has learned points that it must leave unused.
  await startResolver();
  await pass(2);
  scope.release();
  scope = new Scope();
  expect((await startResolver({ servers: [] })).ports).toEqual([[1]]);
});

test('accepts a point without TLS only in development', async () => {
  const { ports } = await startResolver({ development: false });
  await pass(2);
  // The servers were asked, but trusted dropped their answers, so the points of the file stay.
  expect([asked.length, ports]).toEqual([2, [[1]]]);
});

test('ignores points that were stored with other keys', async () => {
  stored.set('services', 'bm90IGFuIGFuc3dlciBhdCBhbGw=');
  expect((await startResolver()).ports).toEqual([[1]]);
});

test('logs a failed exchange with its status', () => {
  // resolveBatch puts errors into its warning through the same string conversion.
  expect(`${new PelkHttpException(404, 'no such name')}`).toBe('PelkHttpException(404): no such name');
});
