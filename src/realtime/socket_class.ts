/*
 * Adapts a PlatformSocket to the handler properties and methods of a browser socket. Events go to
 * the handlers; messages and the request to close go to the platform's socket.
 */
import type { PlatformSocket, SocketClosed } from '#platform/platform.ts';

/** Creates a class that works like the browser's `WebSocket`, for libraries that create their own sockets. */
export function socketClass(open: (protocol: string) => PlatformSocket) {
  return class {
    onopen: (() => void) | null = null;
    onmessage: ((event: { data: Uint8Array | string }) => void) | null = null;
    onclose: ((event: SocketClosed) => void) | null = null;
    private readonly socket: PlatformSocket;

    /**
     * Ignores the address, because `open` chooses it.
     */
    constructor(_address: string, protocol: string) {
      this.socket = open(protocol);
      // Looks the handler up at each event, since the library assigns it after construction.
      this.socket.opened.listen(() => this.onopen?.());
      this.socket.received.listen((data) => this.onmessage?.({ data }));
      this.socket.closed.listen((closed) => this.onclose?.(closed));
    }

    send(message: Uint8Array): void {
      this.socket.send(message);
    }

    close(): void {
      this.socket.close();
    }
  };
}
