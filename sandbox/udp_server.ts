import { createSocket } from 'node:dgram';

export interface UdpServer {
  readonly port: number;
  release(): Promise<void>;
}

/** Answers datagrams on a free port of the loopback address. Sends nothing if `answer` returns `undefined`. */
export async function startUdpServer(answer: (question: Buffer) => Buffer | undefined): Promise<UdpServer> {
  const socket = createSocket('udp4');
  socket.on('message', (question, { port, address }) => {
    const reply = answer(question);
    if (reply) socket.send(reply, port, address);
  });
  await new Promise<void>((resolve, reject) => {
    socket.once('error', reject);
    socket.bind(0, '127.0.0.1', resolve);
  });
  return {
    port: socket.address().port,
    release: () => new Promise((resolve) => socket.close(() => resolve())),
  };
}
