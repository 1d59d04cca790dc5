/*
 * Connects each page to the host's platform over one web socket that carries calls both ways.
 * acceptLines checks an upgrade request and hands the socket to servePage, which builds the
 * functions a page may call. Requests, sockets and transactions live on the host under numbers,
 * and the page names them in later calls; news about them goes back as events. All of it belongs
 * to one scope per page, which is released when the socket closes, so nothing a page had open
 * outlives it.
 */
import { once } from 'node:events';
import type { Server } from 'node:http';
import { type BirpcReturn, createBirpc } from 'birpc';
import { type WebSocket, WebSocketServer } from 'ws';
import { Scope } from '#core/scope.ts';
import {
  type DatabaseConnection,
  type DatagramSocket,
  PlatformError,
  type PlatformSocket,
  type SqlExecutor,
} from '#platform/platform.ts';
import {
  type HostFunctions,
  LINE_PATH,
  LINE_PROTOCOL,
  lineFormat,
  type PageFunctions,
  type RemoteContent,
  type RemoteHttpRequest,
  type SqlTarget,
} from '#platform/remote.ts';
import type { Access } from './access.ts';
import { networkKind } from './device.ts';
import type { HostPlatform } from './host_platform.ts';

type Page = BirpcReturn<PageFunctions, HostFunctions, false>;

/**
 * 268,435,456 bytes; ws closes a line that sends a larger message.
 */
const LARGEST_MESSAGE = 256 * 1024 * 1024;

/**
 * Takes the lines of pages that this host has served, and no other socket unless the server is shared
 * with vite. Returns what ends them all.
 */
export function acceptLines(
  server: Server,
  access: Access,
  platform: HostPlatform,
  { shared }: { shared: boolean },
): () => Promise<void> {
  // Without a server of its own it takes only the sockets handed to it, so the access check below
  // comes first.
  const lines = new WebSocketServer({
    noServer: true,
    maxPayload: LARGEST_MESSAGE,
    handleProtocols: () => LINE_PROTOCOL,
  });
  server.on('upgrade', (request, socket, head) => {
    // A socket error without a listener would be thrown and could end the whole process.
    socket.on('error', () => socket.destroy());
    // There are three outcomes: an allowed line is upgraded, a refused one gets 403, and any other
    // socket gets 403 too, unless the server is shared and the page allowed. Such a socket is left
    // untouched for vite's own listener.
    const isLine = request.url === LINE_PATH;
    if (isLine && access.allowsLine(request)) {
      lines.handleUpgrade(request, socket, head, (line) => servePage(line, platform));
    } else if (isLine || !shared || !access.allowsPage(request)) {
      socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
    }
  });
  return async () => {
    const clients = [...lines.clients];
    await Promise.all(
      clients.map((client) => {
        // Listens before terminating, so that the event cannot be missed. terminate skips the
        // closing handshake and does not wait for the page.
        const closed = once(client, 'close');
        client.terminate();
        return closed;
      }),
    );
  };
}

/** Serves one page until its socket closes, and then closes all that the page had open. */
function servePage(socket: WebSocket, services: HostPlatform): void {
  const scope = new Scope();
  // The page is passed as a function because it is created only in the next statement, from these
  // very functions.
  const functions = hostFunctions(services, () => page, scope);
  const page: Page = createBirpc<PageFunctions, HostFunctions, false>(functions, {
    proxify: false,
    timeout: -1,
    post: (message) => socket.send(message),
    on: (listener) => {
      socket.on('message', async (data, isBinary) => {
        try {
          await listener(isBinary ? data : data.toString());
        } catch {
          socket.close(1003, 'unreadable message');
        }
      });
    },
    ...lineFormat,
    // Only the functions' own names can be called; inherited ones such as toString or constructor
    // resolve to nothing.
    resolver: (name, found) => (Object.hasOwn(functions, name) ? found : undefined),
  });
  socket.on('error', () => {}); // 'close' follows
  socket.on('close', () => {
    // Closing rejects calls that still wait for the page, such as a running buildSchema, which
    // could get no answer any more.
    page.$close();
    scope.release();
  });
}

/**
 * Gives the functions that one page can call. The maps belong to this page alone, so equal numbers
 * from two pages do not collide.
 */
function hostFunctions(services: HostPlatform, page: () => Page, scope: Scope): HostFunctions {
  const { http, datagrams, webSocket, settings, secrets, files, device } = services;
  const requests = new Map<number, AbortController>();
  const datagramSockets = new Map<number, DatagramSocket>();
  const sockets = new Map<number, PlatformSocket>();
  const databases = new PageDatabases(services.database, page);
  const tell: Page['$callEvent'] = (name, ...values) =>
    page()
      .$callEvent(name, ...values)
      .catch(() => {}); // the page has gone

  // Runs when the page has gone. Entries added after this point would never be released, hence the
  // checks after each wait that opens something.
  scope.own(() => {
    for (const request of requests.values()) request.abort();
    for (const socket of datagramSockets.values()) socket.release();
    for (const socket of sockets.values()) socket.close();
    databases.release();
  });

  return {
    async sendHttp(id, { reportSent, body: content, ...request }) {
      // Registered before the body is fetched from the page, so that an abort works during that
      // phase as well.
      const controller = new AbortController();
      requests.set(id, controller);
      try {
        const { status, headers, body } = await http.send({
          ...request,
          body: isLent(content) ? await readWhole(page(), content, controller.signal) : content,
          signal: controller.signal,
          onSent: reportSent ? (sent, total) => tell('httpSent', id, sent, total) : undefined,
        });
        return { status, headers, body };
      } finally {
        requests.delete(id);
      }
    },
    // An abort that crosses with the answer finds no entry and does nothing.
    abortHttp: (id) => requests.get(id)?.abort(),

    async openDatagrams(id) {
      const socket = await datagrams.open();
      // The page may have left during the opening. The scope has then already gone through the
      // map, so the socket must be released here.
      if (scope.released) return socket.release();
      datagramSockets.set(id, socket);
      socket.received.listen((datagram) => tell('datagramReceived', id, datagram));
    },
    async sendDatagram(id, datagram) {
      const socket = datagramSockets.get(id);
      if (!socket) throw new PlatformError('the datagram socket is closed');
      await socket.send(datagram);
    },
    closeDatagrams(id) {
      datagramSockets.get(id)?.release();
      datagramSockets.delete(id);
    },
    lookUp: (hostName) => datagrams.lookUp(hostName),

    // The listeners are added in the same turn as the opening, before control returns to the event
    // loop.
    openSocket(id, url, options) {
      const socket = webSocket.open(url, options);
      sockets.set(id, socket);
      socket.opened.listen(() => tell('socketOpened', id));
      socket.received.listen((message) => tell('socketReceived', id, message));
      socket.closed.listen((closed) => {
        // Removed only when the socket has really closed; closeSocket merely asks for it, and the
        // closed event follows.
        sockets.delete(id);
        tell('socketClosed', id, closed);
      });
    },
    // A message to a socket that has just closed is dropped, as the page learns of the end from
    // socketClosed. sendDatagram throws instead.
    sendToSocket: (id, message) => sockets.get(id)?.send(message),
    closeSocket: (id, { code, reason }) => sockets.get(id)?.close(code, reason),

    openDatabase: (name, version) => databases.open(name, version),
    closeDatabase: (name) => databases.close(name),
    // Each statement looks up its target anew: a name runs it on the connection, a number inside
    // that transaction.
    execute: async (on, statement) => (await databases.executor(on)).execute(statement),
    query: async (on, statement, values) => (await databases.executor(on)).query(statement, values),
    changeAll: async (on, changes) => (await databases.executor(on)).changeAll(changes),
    beginTransaction: (name, exclusive) => databases.begin(name, exclusive),
    endTransaction: (transaction, commit) => databases.end(transaction, commit),

    writeSettings: (changes) => writeAll(settings, changes),
    readSecret: (name) => secrets.read(name),
    writeSecrets: (changes) => writeAll(secrets, changes),

    // Lent content is passed on piece by piece and never held whole, unlike an HTTP body.
    writeFile: (folder, path, content) =>
      files.write(folder, path, isLent(content) ? readPieces(page(), content) : content),
    readFile: (folder, path) => files.read(folder, path),
    fileSize: (folder, path) => files.size(folder, path),
    listFiles: (folder, path) => files.list(folder, path ?? undefined),
    removeFile: (folder, path) => files.remove(folder, path),

    deviceFacts: () => device.facts(),
    networkKind: () => networkKind(),
  };
}

type Lent = Exclude<RemoteContent, Uint8Array>;

/**
 * Plain bytes are objects too, so the id tells the two apart.
 */
function isLent(content: RemoteHttpRequest['body']): content is Lent {
  return typeof content === 'object' && 'id' in content;
}

/**
 * Fetches content that stays with the page. Each piece is requested only when the consumer wants
 * it, and the page decides its length: with a size of 10 and pieces of 4, 4 and 2, it asks at 0, 4
 * and 8.
 */
async function* readPieces(page: Page, { id, size }: Lent): AsyncIterable<Uint8Array> {
  for (let at = 0; at < size; ) {
    const piece = await page.$call('readContent', id, at);
    // An empty piece would leave the position where it is, and the loop would ask for ever.
    if (piece.length === 0) throw new PlatformError('the content ended early');
    yield piece;
    at += piece.length;
  }
}

/**
 * Collects the pieces in one array of the announced size. After an abort the rest of that array is
 * still zeros, so the result may only be used together with the signal.
 */
async function readWhole(page: Page, content: Lent, signal: AbortSignal): Promise<Uint8Array> {
  const whole = new Uint8Array(content.size);
  let at = 0;
  for await (const piece of readPieces(page, content)) {
    if (signal.aborted) break; // whoever sends it sees the signal too
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}

async function writeAll<T>(
  storage: { write(name: string, value: T | null): Promise<void> },
  changes: Readonly<Record<string, T | null>>,
): Promise<void> {
  // All writes start together. If one fails, the call fails, but the others still run on. A null
  // is handed to the storage like any value.
  await Promise.all(Object.entries(changes).map(([name, value]) => storage.write(name, value)));
}

interface Transaction {
  readonly executor: SqlExecutor;
  /** Lets the transaction's action return or fail; done when the database has followed. */
  end(failure?: Error): Promise<void>;
}

/** The databases that one page has open, and its transactions, which wait here for the page to end them. */
class PageDatabases {
  /**
   * Holds promises, so that a statement or a close sent during an opening waits for it.
   */
  private readonly connections = new Map<string, Promise<DatabaseConnection>>();
  private readonly transactions = new Map<number, Transaction>();
  private lastTransaction = 0;
  private released = false;

  constructor(
    private readonly databases: HostPlatform['database'],
    private readonly page: () => Page,
  ) {}

  async open(name: string, version: number): Promise<void> {
    // The page knows the schema, so the host calls it back with a temporary transaction number,
    // and the page sends its statements under that number until it is done.
    const build = (executor: SqlExecutor, fromVersion: number) =>
      this.lend(executor, (transaction) => this.page().$call('buildSchema', name, transaction, fromVersion));
    const opening = this.databases.open(name, {
      version,
      // A database that does not exist yet is built from version 0.
      create: (executor) => build(executor, 0),
      upgrade: build,
    });
    this.connections.set(name, opening);
    try {
      const connection = await opening;
      // The page left while the database was opening, so the connection has no user.
      if (this.released) await connection.close();
    } catch (error) {
      this.connections.delete(name);
      throw error;
    }
  }

  async close(name: string): Promise<void> {
    const connection = this.connections.get(name);
    // Forgotten before it is closed, so that statements sent from now on are refused.
    this.connections.delete(name);
    await (await connection)?.close();
  }

  async executor(on: SqlTarget): Promise<SqlExecutor> {
    const executor =
      typeof on === 'string' ? await this.connections.get(on) : this.transactions.get(on)?.executor;
    if (!executor) throw new PlatformError(`${on}: not open`);
    return executor;
  }

  /**
   * Returns as soon as the transaction runs, not when it ends. The first call gives 1, statements
   * sent to 1 run inside it, and end with 1 settles the promise that the action waits on.
   */
  async begin(name: string, exclusive: boolean): Promise<number> {
    const connection = await this.connections.get(name);
    if (!connection) throw new PlatformError(`${name}: not open`);
    return new Promise((begun, failed) => {
      const done = connection.transaction(
        (executor) =>
          new Promise<void>((commit, rollBack) => {
            const end = (failure?: Error) => {
              if (failure) rollBack(failure);
              else commit();
              // The promise of the whole transaction, so whoever calls end waits until the commit
              // or rollback is through.
              return done;
            };
            // A transaction can start after the page has left, for instance when it had to wait
            // for another; it is then rolled back at once, and no number is handed out.
            if (this.released) rollBack(pageGone());
            else begun(this.keep({ executor, end }));
          }),
        { exclusive },
      );
      done.catch(failed);
    });
  }

  async end(id: number, commit: boolean): Promise<void> {
    const transaction = this.transactions.get(id);
    if (!transaction) throw new PlatformError('the transaction has ended');
    this.transactions.delete(id);
    // On commit, a failure of the database goes to the page. On rollback, the rejection is the
    // error passed in, so it is swallowed.
    if (commit) await transaction.end();
    else await transaction.end(new PlatformError('rolled back')).catch(() => {});
  }

  release(): void {
    // Set first, so that whatever is still opening or beginning sees it.
    this.released = true;
    // Transactions are told to roll back before their connections are closed. Nobody waits for the
    // results, so each rejection is caught here.
    for (const { end } of this.transactions.values()) end(pageGone()).catch(() => {});
    this.transactions.clear();
    for (const connection of this.connections.values()) {
      connection.then((one) => one.close()).catch(() => {});
    }
    this.connections.clear();
  }

  private async lend(executor: SqlExecutor, use: (transaction: number) => Promise<void>): Promise<void> {
    const id = this.keep({ executor, end: async () => {} });
    try {
      await use(id);
    } finally {
      // The number is valid during the building only, even if that fails.
      this.transactions.delete(id);
    }
  }

  private keep(transaction: Transaction): number {
    // Numbers start at 1 and are not used again, so a late call with an old number finds nothing
    // rather than another transaction.
    this.lastTransaction++;
    this.transactions.set(this.lastTransaction, transaction);
    return this.lastTransaction;
  }
}

function pageGone(): PlatformError {
  return new PlatformError('the page has gone');
}
