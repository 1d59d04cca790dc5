/** Lets several people use the application on one machine: further copies join the sandbox of the first one. */
import { once } from 'node:events';
import { globSync, readFileSync, statSync, watchFile, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { basename, dirname, join } from 'node:path';
import { port, runFolder } from './port.mjs';

const fileIn = (folder) => join(folder, 'deployment.json');

/** Writes the deployment file of this copy's own sandbox. Returns its path and what to tell the developer. */
export function offerSandbox({ deployment, notes }) {
  const config = fileIn(runFolder);
  writeFileSync(config, JSON.stringify(deployment, null, 2));
  const next = port + (Number(process.env.SANDBOX_PORT) === port + 1 ? 2 : 1);
  return { config, notes: [...notes, `For a second person, run beside this: PORT=${next} npm start`] };
}

/**
 * Finds the sandbox of another copy that runs from this folder, the latest one, and gives this copy a data folder of
 * its own. Returns nothing when there is none, or when `SANDBOX_PORT` asks for an own sandbox.
 */
export async function joinSandbox() {
  if (process.env.SANDBOX_PORT) return undefined;
  const files = globSync(fileIn('dist/*'))
    .filter((file) => file !== fileIn(runFolder))
    .sort((one, other) => statSync(other).mtimeMs - statSync(one).mtimeMs);
  for (const config of files) {
    if (!(await isRunning(config))) continue;
    process.env.DATA_DIR ||= `.data-${port}`;
    const other = basename(dirname(config));
    return { config, notes: [`Joins the sandbox of the copy on port ${other}. Sign in as somebody else.`] };
  }
  return undefined;
}

/** Calls back each time the sandbox has started anew, with other keys and addresses. */
export function followSandbox({ config }, restarted) {
  watchFile(config, { interval: 500 }, restarted);
}

/** Tries the server for calls, whose port is another one in each run. */
async function isRunning(config) {
  const { voiceServer } = JSON.parse(readFileSync(config, 'utf8'));
  const socket = connect(Number(new URL(voiceServer).port), '127.0.0.1');
  const runs = await once(socket, 'connect').then(
    () => true,
    () => false,
  );
  socket.destroy();
  return runs;
}
