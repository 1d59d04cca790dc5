import type { AddressInfo } from 'node:net';
import { type WebSocket, WebSocketServer } from 'ws';
import { Channels } from './channels.ts';
import { RealtimeClient } from './realtime_client.ts';
import { RealtimeTokens } from './tokens.ts';

/** The realtime server: sends publications to the subscribers of a channel. */
export class RealtimeServer {
  readonly tokens = new RealtimeTokens();
  readonly channels = new Channels();
  private readonly clients = new Map<WebSocket, RealtimeClient>();
  private server: WebSocketServer | undefined;
  private port = 0;

  get address(): string {
    return `ws://127.0.0.1:${this.port}/connection`;
  }

  /** The open connections. */
  get connected(): readonly RealtimeClient[] {
    return [...this.clients.values()];
  }

  /** Listens on a free port, and after a stop on the same one again. Pass 0 for a new port. */
  async start(port = this.port): Promise<void> {
    const server = new WebSocketServer({ host: '127.0.0.1', port });
    server.on('connection', (socket) => {
      const client = new RealtimeClient(socket, this.channels, this.tokens);
      this.clients.set(socket, client);
      socket.on('close', () => {
        this.clients.delete(socket);
        client.release();
      });
    });
    await new Promise<void>((resolve, reject) => {
      server.once('listening', resolve).once('error', reject);
    });
    this.port = (server.address() as AddressInfo).port;
    this.server = server;
  }

  /** Cuts all connections and accepts none until the next start. Publications are kept meanwhile. */
  async stop(): Promise<void> {
    const { server } = this;
    this.server = undefined;
    this.cut();
    if (server) await new Promise((resolve) => server.close(resolve));
  }

  /** Cuts all connections without closing them. */
  cut(): void {
    for (const socket of this.clients.keys()) socket.terminate();
  }

  release(): Promise<void> {
    return this.stop();
  }
}
