/**
 * Installs and builds what is missing or outdated, then runs the host with the sandbox. Beside another copy it runs
 * only the host and joins the other's sandbox. With `--config FILE` it uses the services of that deployment file.
 */
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { installPackages } from './install.mjs';
import { checkPorts, runFolder } from './port.mjs';
import { end, run, start } from './programs.mjs';
import { followSandbox, joinSandbox, offerSandbox } from './share_sandbox.mjs';

const SOURCES = ['src', 'host', 'sandbox', 'scripts', 'index.html', 'vite.config.ts', 'package-lock.json'];

const options = await readOptions();
await checkPorts({ sandbox: !options.config });
await installPackages();
await buildWhenChanged();

const parts = {};
const file = options.config && resolve(process.env.INIT_CWD ?? '.', options.config);
const joined = file ? undefined : await joinSandbox();
const { config, notes } = file
  ? { config: file, notes: [] }
  : (joined ?? offerSandbox(await startPart('sandbox')));
const { ready } = await startPart('host', '--config', config);
console.log(['', ...notes, '', `Open ${ready}`].join('\n'));
if (joined) followSandbox(joined, restartHost);

async function readOptions() {
  try {
    return parseArgs({ args: process.argv.slice(3), options: { config: { type: 'string' } } }).values;
  } catch {
    return end(1, 'Use it as: npm start, or: npm start -- --config FILE');
  }
}

/** Starts the host or the sandbox, and ends both when one of them stops. */
async function startPart(name, ...args) {
  const part = start(join(runFolder, `${name}.mjs`), args);
  parts[name] = part;
  const message = (await part.ready) ?? (await end(1)); // it has printed the reason
  part.ended.then(() => parts[name] === part && end(1, `The ${name} has stopped.`));
  return message;
}

/** The open page then reloads by itself. */
async function restartHost() {
  const { host } = parts;
  parts.host = undefined;
  await host?.stop();
  await startPart('host', '--config', config);
}

async function buildWhenChanged() {
  const stamp = join(runFolder, 'sources.txt');
  const sources = fingerprint();
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === sources) return;
  console.log('Building ...');
  await run(process.execPath, ['scripts/build.mjs', runFolder]);
  writeFileSync(stamp, sources);
}

/** A hash that changes when a source file is added, removed or written. */
function fingerprint() {
  const hash = createHash('sha256');
  const add = (path) => {
    const { mtimeMs, size } = statSync(path);
    hash.update(`${path} ${mtimeMs} ${size}\n`);
  };
  for (const source of SOURCES) {
    add(source);
    if (!statSync(source).isDirectory()) continue;
    for (const path of readdirSync(source, { recursive: true }).sort()) add(join(source, path));
  }
  return hash.digest('hex');
}
