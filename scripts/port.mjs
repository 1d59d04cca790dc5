import { once } from 'node:events';
import { createServer } from 'node:net';
import { end } from './programs.mjs';

export const port = Number(process.env.PORT || 4400);

/** The folder for a run's builds and caches. Each port has its own, so that runs do not disturb each other. */
export const runFolder = `dist/${port}`;

/** Fails at once when a chosen port is taken, before installing and building. */
export async function checkPorts({ sandbox }) {
  await checkPort('PORT', port);
  if (sandbox && process.env.SANDBOX_PORT) await checkPort('SANDBOX_PORT', Number(process.env.SANDBOX_PORT));
}

async function checkPort(setting, port) {
  const probe = createServer();
  try {
    probe.listen(port, '127.0.0.1');
    await once(probe, 'listening');
  } catch (error) {
    const taken = error.code === 'EADDRINUSE';
    await end(
      1,
      taken ? `Port ${port} is taken. Choose another with ${setting}=NUMBER` : `${setting}: ${error.message}`,
    );
  }
  probe.close();
}
