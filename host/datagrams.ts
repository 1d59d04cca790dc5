import { createSocket, type Socket } from 'node:dgram';
import { lookup } from 'node:dns/promises';
import { isIPv6 } from 'node:net';
import { Emitter } from '#core/emitter.ts';
import { type Datagram, type DatagramSocket, type Datagrams, PlatformError } from '#platform/platform.ts';

export class NodeDatagrams implements Datagrams {
  async open(): Promise<DatagramSocket> {
    return new NodeDatagramSocket();
  }

  async lookUp(hostName: string): Promise<string> {
    try {
      return (await lookup(hostName)).address;
    } catch (cause) {
      throw new PlatformError(`${hostName}: no address found`, { cause });
    }
  }
}

/** Has one socket for IPv4 and one for IPv6, each created when first used. */
class NodeDatagramSocket implements DatagramSocket {
  readonly received = new Emitter<Datagram>();
  private readonly sockets = new Map<'udp4' | 'udp6', Socket>();
  private released = false;

  send({ bytes, address, port }: Datagram): Promise<void> {
    return new Promise((resolve, reject) => {
      if (this.released) throw new PlatformError('the datagram socket is closed');
      this.socketFor(isIPv6(address) ? 'udp6' : 'udp4').send(bytes, port, address, (cause) => {
        if (cause) reject(new PlatformError(`sending to ${address}: ${cause.message}`, { cause }));
        else resolve();
      });
    });
  }

  release(): void {
    this.released = true;
    for (const socket of this.sockets.values()) socket.close();
    this.sockets.clear();
    this.received.release();
  }

  private socketFor(family: 'udp4' | 'udp6'): Socket {
    let socket = this.sockets.get(family);
    if (!socket) {
      socket = createSocket(family);
      socket.on('message', (bytes, from) => {
        this.received.emit({ bytes: new Uint8Array(bytes), address: from.address, port: from.port });
      });
      socket.on('error', () => {}); // a lost datagram; callers that wait for a reply have a time limit
      this.sockets.set(family, socket);
    }
    return socket;
  }
}
