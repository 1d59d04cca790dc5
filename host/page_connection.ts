import { once } from 'node:events';
import type { Server } from 'node:http';
import { createBirpc } from 'birpc';
import { type WebSocket, WebSocketServer } from 'ws';
import { Scope } from '#core/scope.ts';
import {
  CONNECTION_PATH,
  CONNECTION_PROTOCOL,
  connectionFormat,
  type HostFunctions,
  type PageFunctions,
} from '#platform/host_protocol.ts';
import type { Access } from './access.ts';
import { hostFunctions, type Page } from './host_functions.ts';
import type { HostPlatform } from './host_platform.ts';

const MAX_MESSAGE_BYTES = 256 * 1024 * 1024;

/**
 * Accepts connections from pages that this host has served. Refuses all other sockets, unless vite shares the
 * server. Returns a function that closes all connections.
 */
export function acceptConnections(
  server: Server,
  access: Access,
  platform: HostPlatform,
  { shared }: { shared: boolean },
): () => Promise<void> {
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: MAX_MESSAGE_BYTES,
    allowSynchronousEvents: false, // sends the answer to a call before handling the next one
    handleProtocols: () => CONNECTION_PROTOCOL,
  });
  server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy());
    const isConnection = request.url === CONNECTION_PATH;
    if (isConnection && access.allowsConnection(request)) {
      sockets.handleUpgrade(request, socket, head, (connection) => servePage(connection, platform));
    } else if (isConnection || !shared || !access.isOwn(request) || !access.knowsKey(request)) {
      socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
    }
  });
  return async () => {
    const clients = [...sockets.clients];
    await Promise.all(
      clients.map((client) => {
        const closed = once(client, 'close');
        client.terminate();
        return closed;
      }),
    );
  };
}

/** Serves one page until its socket closes, then closes everything that the page had open. */
function servePage(socket: WebSocket, services: HostPlatform): void {
  const scope = new Scope();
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
    ...connectionFormat,
    resolver: (name, found) => (Object.hasOwn(functions, name) ? found : undefined),
  });
  socket.on('error', () => {}); // 'close' follows
  socket.on('close', () => {
    page.$close();
    try {
      scope.release();
    } catch (error) {
      console.error(error); // keeps the connections of other pages
    }
  });
}
