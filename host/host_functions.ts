import type { BirpcReturn } from 'birpc';
import type { Scope } from '#core/scope.ts';
import {
  type HostFunctions,
  type PageFunctions,
  PIECE_BYTES,
  type RemoteContent,
  type RemoteHttpRequest,
} from '#platform/host_protocol.ts';
import { type DatagramSocket, PlatformError, type PlatformSocket } from '#platform/platform.ts';
import { packResult, unpackChanges } from '#platform/sql_changes.ts';
import { networkKind } from './device.ts';
import type { HostPlatform } from './host_platform.ts';
import { OpenDatabases } from './open_databases.ts';

const PIECES_AHEAD = 4;

/** The page's side of the connection. */
export type Page = BirpcReturn<PageFunctions, HostFunctions, false>;

/** The functions that a page can call. Everything they open closes with the scope. */
export function hostFunctions(services: HostPlatform, page: () => Page, scope: Scope): HostFunctions {
  const { http, datagrams, webSocket, settings, secrets, files } = services;
  const requests = new Map<number, AbortController>();
  const datagramSockets = new Map<number, DatagramSocket>();
  const sockets = new Map<number, PlatformSocket>();
  const tell: Page['$callEvent'] = (name, ...values) =>
    page()
      .$callEvent(name, ...values)
      .catch(() => {}); // the page has closed
  const databases = new OpenDatabases(
    services.database,
    (...values) => page().$call('buildSchema', ...values),
    (name) => tell('databaseReplaced', name),
  );

  scope.own(
    settings.writtenByPages.listen(({ writer, changes }) => {
      if (writer === scope) return;
      for (const [name, value] of Object.entries(changes)) tell('settingChanged', { name, value });
    }),
  );
  scope.own(
    secrets.writtenByPages.listen(({ writer, names }) => {
      if (writer === scope) return;
      for (const name of names) tell('secretChanged', name, secrets.has(name));
    }),
  );

  scope.own(() => {
    for (const request of requests.values()) request.abort();
    for (const socket of datagramSockets.values()) socket.release();
    for (const socket of sockets.values()) socket.close();
    databases.release();
  });

  return {
    async sendHttp(id, { reportSent, body: content, ...request }) {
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
    closeSocket: (id, { code, reason }) => sockets.get(id)?.close(code, reason),

    openDatabase: (name, version) => databases.open(name, version),
    closeDatabase: (name) => databases.close(name),
    execute: async (on, statement) => (await databases.executor(on)).execute(statement),
    query: async (on, statement, values) => (await databases.executor(on)).query(statement, values),
    changeAll: async (on, changes) =>
      (await (await databases.executor(on)).changeAll(unpackChanges(changes))).map(packResult),
    beginTransaction: (name, exclusive) => databases.begin(name, exclusive),
    endTransaction: (transaction, commit) => databases.end(transaction, commit),

    async writeSettings(changes) {
      try {
        await writeAll(settings, changes);
      } finally {
        // Only now: a page ignores changes of others while its own one is not stored.
        settings.writtenByPages.emit({ writer: scope, changes });
      }
    },
    readSecret: (name) => secrets.read(name),
    async writeSecrets(changes) {
      await writeAll(secrets, changes);
      secrets.writtenByPages.emit({ writer: scope, names: Object.keys(changes) });
    },

    writeFile: (folder, path, content) =>
      files.write(folder, path, isLent(content) ? readPieces(page(), content) : content),
    readFile: (folder, path) => files.read(folder, path),
    fileSize: (folder, path) => files.size(folder, path),
    listFiles: (folder, path) => files.list(folder, path ?? undefined),
    removeFile: (folder, path) => files.remove(folder, path),

    networkKind: () => networkKind(),
  };
}

type Lent = Exclude<RemoteContent, Uint8Array>;

function isLent(content: RemoteHttpRequest['body']): content is Lent {
  return typeof content === 'object' && 'id' in content;
}

/** Requests several pieces ahead, so that the next ones arrive while one is used. */
async function* readPieces(page: Page, { id, size }: Lent): AsyncIterable<Uint8Array> {
  const coming: Promise<Uint8Array>[] = [];
  for (let at = 0, asked = 0; at < size; at += PIECE_BYTES) {
    for (; coming.length < PIECES_AHEAD && asked < size; asked += PIECE_BYTES) {
      const piece = page.$call('readContent', id, asked);
      piece.catch(() => {}); // callers that await the piece get the error
      coming.push(piece);
    }
    const piece = await coming.shift()!;
    if (piece.length !== Math.min(PIECE_BYTES, size - at)) throw new PlatformError('the content ended early');
    yield piece;
  }
}

async function readWhole(page: Page, content: Lent, signal: AbortSignal): Promise<Uint8Array> {
  const whole = new Uint8Array(content.size);
  let at = 0;
  for await (const piece of readPieces(page, content)) {
    if (signal.aborted) break; // the caller handles the signal
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}

async function writeAll<T>(
  storage: { write(name: string, value: T | null): Promise<void> },
  changes: Readonly<Record<string, T | null>>,
): Promise<void> {
  await Promise.all(Object.entries(changes).map(([name, value]) => storage.write(name, value)));
}
