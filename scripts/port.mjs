import { once } from 'node:events';
import { createServer } from 'node:net';
import { end } from './programs.mjs';

export const port = Number(process.env.PORT || 4400);

/** The folder for a run's builds and caches. Each port has its own, so that runs do not disturb each other. */
export const runFolder = `dist/${port}`;

/** Fails at once when the port is taken, before installing and building. */
export async function checkPort() {
  const probe = createServer();
  try {
    probe.listen(port, '127.0.0.1');
    await once(probe, 'listening');
  } catch (error) {
    const taken = error.code === 'EADDRINUSE';
    await end(1, taken ? `Port ${port} is taken. Choose another with PORT=NUMBER` : `PORT: ${error.message}`);
  }
  probe.close();
}
