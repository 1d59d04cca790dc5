import { type BirpcReturn, createBirpc } from 'birpc';
import type { WebSocket } from 'ws';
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
  type PageFunctions,
  packMessage,
  type SqlTarget,
  unpackMessage,
} from '#platform/remote.ts';
import { networkKind } from './device.ts';
import type { NodeServices } from './host_platform.ts';

type Page = BirpcReturn<PageFunctions, HostFunctions, false>;

/** Serves one page until its socket closes, and then closes all that the page had open. */
export function servePage(socket: WebSocket, services: NodeServices): void {
  const scope = new Scope();
  const functions = hostFunctions(services, () => page, scope);
  const page: Page = createBirpc<PageFunctions, HostFunctions, false>(functions, {
    proxify: false,
    timeout: -1,
    post: (message) => socket.send(message),
    on: (listener) => {
      socket.on('message', async (data) => {
        try {
          await listener(data);
        } catch {
          socket.close(1003, 'unreadable message');
        }
      });
    },
    serialize: packMessage,
    deserialize: unpackMessage,
    resolver: (name, found) => (Object.hasOwn(functions, name) ? found : undefined),
  });
  socket.on('error', () => {}); // 'close' follows
  socket.on('close', () => {
    page.$close();
    scope.release();
  });
}

function hostFunctions(services: NodeServices, page: () => Page, scope: Scope): HostFunctions {
  const { http, datagrams, webSocket, settings, secrets, files, device } = services;
  const requests = new Map<number, AbortController>();
  const datagramSockets = new Map<number, DatagramSocket>();
  const sockets = new Map<number, PlatformSocket>();
  const databases = new PageDatabases(services.database, page);
  const tell: Page['$callEvent'] = (name, ...values) =>
    page()
      .$callEvent(name, ...values)
      .catch(() => {}); // the page has gone

  scope.own(() => {
    for (const request of requests.values()) request.abort();
    for (const socket of datagramSockets.values()) socket.release();
    for (const socket of sockets.values()) socket.close();
    databases.release();
  });

  return {
    async sendHttp(id, { reportSent, ...request }) {
      const controller = new AbortController();
      requests.set(id, controller);
      try {
        const { status, headers, body } = await http.send({
          ...request,
          signal: controller.signal,
          onSent: reportSent ? (sent, total) => tell('httpSent', id, sent, total) : undefined,
        });
        return { status, headers, body };
      } finally {
        requests.delete(id);
      }
    },
    abortHttp: (id) => requests.get(id)?.abort(),

    async openDatagrams(id) {
      const socket = await datagrams.open();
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

    openSocket(id, url, options) {
      const socket = webSocket.open(url, options);
      sockets.set(id, socket);
      socket.opened.listen(() => tell('socketOpened', id));
      socket.received.listen((message) => tell('socketReceived', id, message));
      socket.closed.listen((closed) => {
        sockets.delete(id);
        tell('socketClosed', id, closed);
      });
    },
    sendToSocket: (id, message) => sockets.get(id)?.send(message),
    closeSocket: (id, code, reason) => sockets.get(id)?.close(code, reason),

    openDatabase: (name, version) => databases.open(name, version),
    closeDatabase: (name) => databases.close(name),
    execute: async (on, statement) => (await databases.executor(on)).execute(statement),
    query: async (on, statement, values) => (await databases.executor(on)).query(statement, values),
    changeAll: async (on, changes) => (await databases.executor(on)).changeAll(changes),
    beginTransaction: (name, exclusive) => databases.begin(name, exclusive),
    endTransaction: (transaction, commit) => databases.end(transaction, commit),

    writeSetting: (name, value) => settings.write(name, value),
    readSecret: (name) => secrets.read(name),
    writeSecret: (name, secret) => secrets.write(name, secret),

    writeFile: (folder, path, bytes) => files.write(folder, path, bytes),
    readFile: (folder, path) => files.read(folder, path),
    fileSize: (folder, path) => files.size(folder, path),
    listFiles: (folder, path) => files.list(folder, path),
    removeFile: (folder, path) => files.remove(folder, path),

    deviceFacts: () => device.facts(),
    networkKind: () => networkKind(),
  };
}

interface Transaction {
  readonly executor: SqlExecutor;
  /** Lets the transaction's action return or fail; done when the database has followed. */
  end(failure?: Error): Promise<void>;
}

/** The databases that one page has open, and its transactions, which wait here for the page to end them. */
class PageDatabases {
  private readonly connections = new Map<string, Promise<DatabaseConnection>>();
  private readonly transactions = new Map<number, Transaction>();
  private lastTransaction = 0;
  private released = false;

  constructor(
    private readonly databases: NodeServices['database'],
    private readonly page: () => Page,
  ) {}

  async open(name: string, version: number): Promise<void> {
    const build = (executor: SqlExecutor, fromVersion: number) =>
      this.lend(executor, (transaction) => this.page().$call('buildSchema', name, transaction, fromVersion));
    const opening = this.databases.open(name, {
      version,
      create: (executor) => build(executor, 0),
      upgrade: build,
    });
    this.connections.set(name, opening);
    try {
      const connection = await opening;
      if (this.released) await connection.close();
    } catch (error) {
      this.connections.delete(name);
      throw error;
    }
  }

  async close(name: string): Promise<void> {
    const connection = this.connections.get(name);
    this.connections.delete(name);
    await (await connection)?.close();
  }

  async executor(on: SqlTarget): Promise<SqlExecutor> {
    const executor =
      typeof on === 'string' ? await this.connections.get(on) : this.transactions.get(on)?.executor;
    if (!executor) throw new PlatformError(`${on}: not open`);
    return executor;
  }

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
              return done;
            };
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
    if (commit) await transaction.end();
    else await transaction.end(new PlatformError('rolled back')).catch(() => {});
  }

  release(): void {
    this.released = true;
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
      this.transactions.delete(id);
    }
  }

  private keep(transaction: Transaction): number {
    this.lastTransaction++;
    this.transactions.set(this.lastTransaction, transaction);
    return this.lastTransaction;
  }
}

function pageGone(): PlatformError {
  return new PlatformError('the page has gone');
}
