import { type RawData, WebSocket } from 'ws';
import { Emitter } from '#core/emitter.ts';
import type { PlatformSocket, SocketClosed, WebSockets } from '#platform/platform.ts';
import { NetworkWatch } from './network_watch.ts';

const OPEN_TIMEOUT_MS = 15_000;
/** How often the network is looked at while sockets are open. */
const LOOK_EVERY_MS = 1000;

/** Ends sockets that may be dead after a sleep or a change of network, so that their owners open new ones. */
export class NodeWebSockets implements WebSockets {
  private readonly sockets = new Set<WebSocket>();
  private looking: NodeJS.Timeout | undefined;

  open(
    url: string,
    options: { headers?: Record<string, string>; protocols?: string[] } = {},
  ): PlatformSocket {
    const socket = new WebSocket(new URL(url), options.protocols ?? [], {
      headers: options.headers,
      handshakeTimeout: OPEN_TIMEOUT_MS,
    });
    this.watch(socket);
    return new NodeSocket(socket);
  }

  private watch(socket: WebSocket): void {
    if (this.sockets.size === 0) {
      const network = new NetworkWatch();
      this.looking = setInterval(() => {
        if (!network.hasChanged()) return;
        // A server takes a closed socket for a farewell: it would end a call. One that broke may come back.
        for (const open of this.sockets) open.terminate();
      }, LOOK_EVERY_MS);
    }
    this.sockets.add(socket);
    socket.on('close', () => {
      this.sockets.delete(socket);
      if (this.sockets.size === 0) clearInterval(this.looking);
    });
  }
}

class NodeSocket implements PlatformSocket {
  readonly opened = new Emitter();
  readonly received = new Emitter<Uint8Array | string>();
  readonly closed = new Emitter<SocketClosed>();

  constructor(private readonly socket: WebSocket) {
    let failure = '';
    socket.on('open', () => this.opened.emit());
    socket.on('message', (data, isBinary) => this.received.emit(isBinary ? toBytes(data) : data.toString()));
    socket.on('error', (error) => {
      failure = error.message; // 'close' always follows
    });
    socket.on('close', (code, reason) => {
      this.closed.emit({ code, reason: reason.toString() || failure });
      for (const events of [this.opened, this.received, this.closed]) events.release();
    });
  }

  send(message: Uint8Array | string): void {
    if (this.socket.readyState === WebSocket.OPEN) this.socket.send(message);
  }

  close(code?: number, reason?: string): void {
    this.socket.close(code, reason);
  }
}

function toBytes(data: RawData): Uint8Array {
  const bytes = Array.isArray(data) ? Buffer.concat(data) : data;
  return bytes instanceof ArrayBuffer
    ? new Uint8Array(bytes)
    : new Uint8Array(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}
