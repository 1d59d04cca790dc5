import { type RawData, WebSocket } from 'ws';
import { Emitter } from '#core/emitter.ts';
import type { PlatformSocket, SocketClosed, WebSockets } from '#platform/platform.ts';

const OPEN_TIMEOUT_MS = 15_000;

export class NodeWebSockets implements WebSockets {
  open(
    url: string,
    options: { headers?: Record<string, string>; protocols?: string[] } = {},
  ): PlatformSocket {
    return new NodeSocket(
      new WebSocket(new URL(url), options.protocols ?? [], {
        headers: options.headers,
        handshakeTimeout: OPEN_TIMEOUT_MS,
      }),
    );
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
