/*
 * Runs in two roles, chosen by the first argument: without one it measures, and with `server` it
 * is the service that answers. The measuring process forks this same script as the server,
 * receives its deployment as a message, and hands that to the host through a file. Once the host
 * reports its address, the two ways of calling take turns under each setting. The children and the
 * temporary folder last until all figures are printed.
 */
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { request } from 'undici';
import { Emitter } from '#core/emitter.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { type AppConfig, readAppConfig } from '#data/app_config.ts';
import { signGatewayRequest } from '#net/request_signer.ts';
import { ServiceGateway } from '#net/service_gateway.ts';
import type { LifecycleState } from '#platform/platform.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import { connectToHost } from '#testing/connect_to_host.ts';
import { fakeHeldLocks } from '#testing/fake_window_locks.ts';

/*
 * Measures how much longer a signed call takes on its whole way (signing, connection to the host, host,
 * service and back) than a plain request to the same server. Page, host and server are separate processes. The
 * best of many rounds counts, because other programs disturb the rest.
 */

const PATH = 'bench/profile';
const PARAMS = { userId: '10002', position: 0, size: 20 };
const ROUNDS = 11;
/**
 * These rounds get negative numbers, -2 and -1, and their times are dropped.
 */
const WARM_UP = 2;
/**
 * Name, calls under way at once, and calls in a round.
 */
const SETTINGS = [
  ['one at a time', 1, 500],
  ['fifty at once', 50, 3000],
] as const;

if (process.argv[2] === 'server') await serve();
else await measure();

async function serve(): Promise<void> {
  const profile = { id: '10002', name: '林晚晴', avatarUrl: 'https://img.example/a.webp', level: 7 };
  const list = Array.from({ length: 20 }, (_, at) => ({ ...profile, id: String(at) }));
  const { deployment } = await startSandbox({ answers: [() => ({ [PATH]: () => list })] });
  // `process.send` exists only in a process forked with a message channel, which is how `measure`
  // starts this role.
  process.send?.(deployment);
}

async function measure(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-net-'));
  const server = fork(process.argv[1]!, ['server']);
  // `once` resolves to the arguments of the event, and the first is the message itself.
  const [deployment] = await once(server, 'message');
  const config = join(folder, 'deployment.json');
  writeFileSync(config, JSON.stringify(deployment));
  writeFileSync(join(folder, 'index.html'), '<script type="application/json" id="boot"></script>');
  // Port 0 lets the system pick a free port, so the address is known only from the host's `ready`
  // message. The data directory lies in the temporary folder and is removed with it.
  const host = fork(join(import.meta.dirname, 'host.mjs'), ['--config', config, '--page', folder], {
    env: { ...process.env, PORT: '0', DATA_DIR: join(folder, 'data') },
  });
  const [{ ready }] = await once(host, 'message');
  const gateway = await openGateway(ready, readAppConfig(deployment));
  const ways = {
    bare: bareRequest(deployment),
    signed: () => gateway.request({ kind: 'signed', path: PATH, params: PARAMS }, (data) => data),
  };
  for (const [name, atOnce, calls] of SETTINGS) {
    const times = { bare: [] as number[], signed: [] as number[] };
    for (let round = -WARM_UP; round < ROUNDS; round++) {
      // Both ways run in each round, so that a longer disturbance slows both and not just one.
      for (const way of ['bare', 'signed'] as const) {
        const us = await timeOfCall(ways[way], calls, atOnce);
        if (round >= 0) times[way].push(us);
      }
    }
    const [bare, signed] = [Math.min(...times.bare), Math.min(...times.signed)];
    const ratio = (signed / bare).toFixed(2);
    console.log(`${name}: bare ${bare.toFixed(0)} µs, signed ${signed.toFixed(0)} µs a call, ${ratio} times`);
  }
  host.kill();
  server.kill();
  rmSync(folder, { recursive: true });
  // Ends the process even if connections are still open.
  process.exit(0);
}

/** Opens the application's own gateway, with its connection to the host. */
async function openGateway(address: string, config: AppConfig): Promise<ServiceGateway> {
  const services = await connectToHost(address);
  // Only the connection to the host is real here. Network state, session, identity and window lock
  // are fixed substitutes.
  return new ServiceGateway({
    platform: {
      http: services.http,
      datagrams: services.datagrams,
      settings: services.settings,
      lifecycle: { state: new ValueHolder<LifecycleState>('resumed') },
      connectivity: { network: new ValueHolder('ethernet' as const), restored: new Emitter() },
    },
    config,
    session: { token: () => null, sessionEnded: () => {} },
    identity: { deviceId: () => 'bench', clientInfo: () => 'bench/1.0' },
    holdWindowLock: fakeHeldLocks(),
  });
}

/** Signs a call once and sends it repeatedly, without the gateway. */
function bareRequest(deployment: unknown): () => Promise<unknown> {
  const { services, signing } = readAppConfig(deployment);
  const { domain, port, point } = services.signed!;
  const parameterText = new URLSearchParams(Object.entries(PARAMS).map(([key, value]) => [key, `${value}`]));
  // Signed once, outside the timed calls, so the cost of signing counts only for the gateway's
  // way.
  const signed = signGatewayRequest(signing, PATH, '', `${parameterText}`);
  const url = `http://${domain[0]}:${port}/${point}/${PATH}`;
  // Reads and parses the whole answer, so the time includes receiving it.
  return async () => (await request(url, { method: 'POST', ...signed })).body.json();
}

/** The time of one call in microseconds. */
async function timeOfCall(way: () => Promise<unknown>, calls: number, atOnce: number): Promise<number> {
  const startedAt = performance.now();
  // All runners count down the same number. The check and the decrement happen before the await,
  // so exactly `calls` calls are made, however many runners there are.
  let left = calls;
  const callOften = async () => {
    while (left-- > 0) await way();
  };
  await Promise.all(Array.from({ length: atOnce }, callOften));
  // Divides the whole duration by the number of calls, not by runner: 3000 calls in 60 ms give 20
  // µs, although with fifty at once a single call waits longer than that.
  return ((performance.now() - startedAt) * 1000) / calls;
}
