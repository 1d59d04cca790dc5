/*
 * Keeps a page-side object for each socket that the host holds, and joins the two by a number that
 * the page chooses. Calls and messages go out with that number; the host's events come back with
 * it and are looked up in a map, so an event for a forgotten number is dropped. Datagram sockets
 * leave the map on `release` or a failed opening, web sockets when they are closed.
 */
import { Emitter } from '#core/emitter.ts';
import type { HostConnection } from './host_connection.ts';
import type { PageFunctions, SocketOptions } from './host_protocol.ts';
import type {
  Datagram,
  DatagramSocket,
  Datagrams,
  PlatformSocket,
  SocketClosed,
  WebSockets,
} from './platform.ts';

const CONNECTION_LOST = 1006;

/** Datagram sockets that the host holds for the page. */
export class PageDatagrams implements Datagrams {
  private readonly sockets = new Map<number, PageDatagramSocket>();
  private lastId = 0;

  constructor(private readonly connection: HostConnection) {}

  readonly received: PageFunctions['datagramReceived'] = (id, datagram) => {
    this.sockets.get(id)?.received.emit(datagram);
  };

  async open(): Promise<DatagramSocket> {
    const id = ++this.lastId;
    const socket = new PageDatagramSocket(this.connection, id, () => this.sockets.delete(id));
    // Registered before the host is asked, so that a datagram that arrives ahead of the call's
    // answer still finds its socket.
    this.sockets.set(id, socket);
    try {
      await this.connection.call('openDatagrams', id);
    } catch (error) {
      this.sockets.delete(id);
      throw error;
    }
    return socket;
  }

  lookUp(hostName: string): Promise<string> {
    return this.connection.call('lookUp', hostName);
  }
}

class PageDatagramSocket implements DatagramSocket {
  readonly received = new Emitter<Datagram>();

  constructor(
    private readonly connection: HostConnection,
    private readonly id: number,
    private readonly forget: () => void,
  ) {}

  send(datagram: Datagram): Promise<void> {
    return this.connection.call('sendDatagram', this.id, datagram);
  }

  release(): void {
    this.connection.tell('closeDatagrams', this.id);
    this.received.release();
    this.forget();
  }
}

/** Web sockets that the host holds for the page, because a page cannot set their headers. */
export class PageWebSockets implements WebSockets {
  private readonly sockets = new Map<number, PageSocket>();
  private lastId = 0;

  constructor(private readonly connection: HostConnection) {
    connection.lost.listen(() => {
      // Goes through a copy of the numbers: a listener of `closed` may open a new socket at once,
      // and iterating over the map itself would reach and close that one too.
      for (const id of [...this.sockets.keys()]) {
        this.closed(id, { code: CONNECTION_LOST, reason: 'the host is away' });
      }
    });
  }

  readonly opened: PageFunctions['socketOpened'] = (id) => this.sockets.get(id)?.opened.emit();

  readonly received: PageFunctions['socketReceived'] = (id, message) => {
    this.sockets.get(id)?.received.emit(message);
  };

  readonly closed: PageFunctions['socketClosed'] = (id, closed) => {
    const socket = this.sockets.get(id);
    // Removed before its listeners run, so a second report for the same number finds nothing and
    // `closed` is emitted once. This happens when the connection breaks during opening: both
    // `lost` and the failed `openSocket` call may end up here.
    this.sockets.delete(id);
    socket?.end(closed);
  };

  open(url: string, options: SocketOptions = {}): PlatformSocket {
    const id = ++this.lastId;
    const socket = new PageSocket(this.connection, id);
    this.sockets.set(id, socket);
    // The caller gets the socket at once and can attach listeners; a failure to open reaches them
    // as a `closed` event, not as an exception.
    this.connection.call('openSocket', id, url, options).catch((error: Error) => {
      this.closed(id, { code: CONNECTION_LOST, reason: error.message });
    });
    return socket;
  }
}

class PageSocket implements PlatformSocket {
  readonly opened = new Emitter();
  readonly received = new Emitter<Uint8Array | string>();
  readonly closed = new Emitter<SocketClosed>();

  constructor(
    private readonly connection: HostConnection,
    private readonly id: number,
  ) {}

  send(message: Uint8Array | string): void {
    this.connection.tell('sendToSocket', this.id, message);
  }

  close(code?: number, reason?: string): void {
    // A call waits if the connection to the host is still opening. If it broke, the host has closed the socket.
    this.connection.call('closeSocket', this.id, { code, reason }).catch(() => {});
  }

  end(closed: SocketClosed): void {
    this.closed.emit(closed);
    // Released only after the last event has gone out, since `closed` is among them.
    for (const events of [this.opened, this.received, this.closed]) events.release();
  }
}
