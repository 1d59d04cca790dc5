/*
 * Starts the servers of the sandbox, builds a world and links them into one `Sandbox`. The HTTP
 * server comes first, since the world, the storage and the deployment need its address; the other
 * services then join the list that `release` works through backwards. The handlers are mounted
 * near the end, because many of them need the finished sandbox. With `lively`, people and rooms
 * also begin to act by themselves. If a step fails, what has started is released again.
 */
import { Emitter } from '#core/emitter.ts';
import type { RequestKind } from '#net/gateway.ts';
import { allAnswers } from './answers/index.ts';
import { PrivateCalls } from './calls/private_calls.ts';
import { RESOLVER_HOST, writeDeployment } from './deployment.ts';
import type { AnswersOf } from './gateway/answers.ts';
import { checkFormat } from './gateway/call_formats.ts';
import { gatewayHandler, healthHandler, joinAnswers } from './gateway/gateway.ts';
import { Sessions } from './gateway/sessions.ts';
import { signatureCheck } from './gateway/signatures.ts';
import { makeSigningKeys } from './gateway/signing_keys.ts';
import { startHttpServer } from './http_server.ts';
import { LOG_PATH, LogService } from './log_service/log_service.ts';
import { mediaHandler } from './media/media_handler.ts';
import { RealtimeServer } from './realtime/realtime_server.ts';
import { startDnsServer } from './resolver/dns_server.ts';
import { resolverHandler } from './resolver/resolver_server.ts';
import { announceGifts } from './rooms/gift_announcements.ts';
import { startRoomServer } from './rooms/room_server.ts';
import type { Sandbox } from './sandbox.ts';
import { ObjectStorage, STORAGE_PATH, STORED_PATH } from './storage/object_storage.ts';
import { liveStreams, STREAMS_PATH } from './streams/live_streams.ts';
import { type Push, Switches } from './switches.ts';
import { switchesHandler } from './switches_handler.ts';
import { startTimeServer } from './time/time_server.ts';
import { webPagesHandler } from './web_pages/web_pages_handler.ts';
import { startLife } from './world/life.ts';
import { World } from './world/world.ts';

interface SandboxOptions {
  /** The port of the HTTP server. Defaults to a free one. */
  readonly port?: number;
  /** Prints a line for each request, without tokens and texts. */
  readonly log?: boolean;
  /** Makes people act by themselves. For a first look, not for tests, which need a known state. */
  readonly lively?: boolean;
  /** Replaces the answers of all features, for tests of the sandbox itself. */
  readonly answers?: readonly AnswersOf[];
}

/**
 * Each kind becomes a path of the HTTP server with a handler of its own.
 */
const KINDS: readonly RequestKind[] = ['plain', 'live', 'signed', 'chat'];

export async function startSandbox(options: SandboxOptions = {}): Promise<Sandbox> {
  const servers: { release(): Promise<void> | void }[] = [];
  // Adds to the front, so that what started last ends first and nothing outlives what it was built
  // on.
  const keep = <T extends (typeof servers)[number]>(server: T): T => {
    servers.unshift(server);
    return server;
  };
  const release = async () => {
    // `splice` empties the list at once, so a second call finds nothing left to release.
    for (const server of servers.splice(0)) await server.release();
  };

  try {
    const http = keep(await startHttpServer(options.port));
    const dns = keep(await startDnsServer({ [RESOLVER_HOST]: '127.0.0.1' }));
    const time = keep(await startTimeServer());
    // Kept before `start`, so that it is released even if starting fails.
    const realtime = keep(new RealtimeServer());
    await realtime.start();
    const keys = makeSigningKeys();
    // The world gets its media address under this path, so it has to match the path mounted for
    // `mediaHandler` below.
    const world = new World(`${http.origin}/media`);
    const pushes = new Emitter<Push>();
    const switches = new Switches(pushes);
    const logs = new LogService(switches);
    const storage = keep(new ObjectStorage(http.origin, switches));
    const sessions = new Sessions(new Set(world.accounts.all.map(({ person }) => person)));
    const rooms = keep(await startRoomServer({ world, sessions, switches }));
    const calls = keep(await new PrivateCalls({ world, sessions, pushes, switches }).start());
    rooms.offers.ended.listen((host) => calls.turnAway(host));
    const sandbox: Sandbox = {
      deployment: writeDeployment({ http, keys, dns, time, logs, storage, calls }),
      notes: [...world.accounts.notes(), `The sandbox listens on port ${http.port}.`],
      world,
      sessions,
      switches,
      pushes,
      realtime,
      rooms,
      calls,
      storage,
      logs,
      wrongCalls: [],
      log: options.log ?? false,
      release,
    };

    const answers = joinAnswers(sandbox, options.answers ?? allAnswers);
    // Answers made up for a test need not follow the application's formats, so their calls are
    // checked for the signature alone.
    const checks = options.answers ? [signatureCheck(keys)] : [signatureCheck(keys), checkFormat];
    for (const kind of KINDS) http.mount(kind, gatewayHandler(kind, sandbox, answers, checks));
    http.mount(
      'v1',
      resolverHandler(keys, () => Object.values(sandbox.deployment.services)),
    );
    http.mount('media', mediaHandler());
    http.mount(STREAMS_PATH, liveStreams(world.rooms, rooms.contests));
    http.mount('web', webPagesHandler(sandbox));
    http.mount(LOG_PATH, logs.handle);
    http.mount(STORAGE_PATH, storage.handle);
    http.mount(STORED_PATH, storage.handleStored);
    http.mount('auok', healthHandler(sandbox));
    http.mount('switches', switchesHandler(switches));
    // `announceGifts` returns the function that stops it, which is wrapped here to fit the list.
    keep({ release: announceGifts(sandbox) });
    if (options.lively) rooms.startContests();
    if (options.lively) rooms.startBoxes();
    if (options.lively) rooms.offers.startChangingOffers();
    // Added last, it stops first, while all the servers are still there.
    if (options.lively) keep(startLife(world, (person) => sandbox.sessions.has(person)));
    return sandbox;
  } catch (error) {
    // If the DNS server cannot start, for example, the HTTP server is already listening and would
    // keep the process alive.
    await release();
    throw error;
  }
}
