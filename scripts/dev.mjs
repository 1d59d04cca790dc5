/**
 * Runs the application for development: the page shows changes of its sources, and host and sandbox restart after
 * changes of theirs.
 */
import { basename, join } from 'node:path';
import { installPackages } from './install.mjs';
import { checkPorts, runFolder } from './port.mjs';
import { start } from './programs.mjs';
import { followSandbox, joinSandbox, offerSandbox } from './share_sandbox.mjs';

await checkPorts({ sandbox: true });
await installPackages();
const { watch } = await import('rolldown');
const { nodeProgram } = await import('./build.mjs');

const folder = join(runFolder, 'dev');
const changed = new Set();
const parts = {};
let turn = Promise.resolve();
let services = await joinSandbox();
const programs = services ? ['host'] : ['sandbox', 'host'];
if (services) {
  console.log(['', ...services.notes].join('\n'));
  followSandbox(services, () => {
    changed.add('host');
    turn = turn.then(restartChanged);
  });
}

watch(programs.map((name) => nodeProgram(name, folder))).on('event', (event) => {
  if (event.code === 'ERROR') console.error(event.error.message);
  if (event.code === 'BUNDLE_END') changed.add(basename(event.output[0], '.mjs'));
  if (event.code === 'END') turn = turn.then(restartChanged);
  event.result?.close();
});

/** Restarts changed programs. One that has ended by itself has printed why, and restarts at the next change. */
async function restartChanged() {
  if (changed.delete('sandbox')) {
    const sandbox = await restart('sandbox');
    if (!sandbox) return;
    services = offerSandbox(sandbox);
    console.log(['', ...services.notes].join('\n'));
    changed.add('host'); // the sandbox has new addresses now
  }
  if (changed.delete('host')) {
    const host = await restart('host', '--config', services.config, '--dev');
    if (host) console.log(`\nOpen ${host.ready}`);
  }
}

async function restart(name, ...args) {
  await parts[name]?.stop();
  parts[name] = start(join(folder, `${name}.mjs`), args);
  return parts[name].ready;
}
