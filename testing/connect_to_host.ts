import { WebSocket } from 'ws';
import type { Boot } from '#platform/boot.ts';
import { CONNECTION_PATH } from '#platform/host_protocol.ts';
import { HostServices } from '#platform/host_services.ts';
import { releaseAfterTest } from './release_after_test.ts';

/** Connects a test in Node to a running host, as the page does. */
export async function connectToHost(address: string): Promise<HostServices> {
  const readBoot = async () => {
    const page = await (await fetch(address)).text();
    return JSON.parse(/id="boot">(.*?)<\/script>/s.exec(page)![1]!) as Boot;
  };
  const openSocket = (protocols: string[]) => {
    const { origin } = new URL(address);
    const socket = new WebSocket(new URL(CONNECTION_PATH, address.replace('http', 'ws')), protocols, {
      origin,
    });
    socket.on('error', () => {}); // a browser would report only the closing
    return socket as unknown as globalThis.WebSocket;
  };
  const services = new HostServices(await readBoot(), openSocket, readBoot);
  releaseAfterTest(services.connection);
  return services;
}
