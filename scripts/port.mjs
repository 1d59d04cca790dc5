import { once } from 'node:events';
import { createServer } from 'node:net';
import { end } from './programs.mjs';

export const port = Number(process.env.PORT || 4400);

/** Builds and caches of a run; no two runs share a port, so none disturbs another. */
export const runFolder = `dist/${port}`;

/** Tells at once what would otherwise come out after installing and building. */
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
