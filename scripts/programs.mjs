import { spawn } from 'node:child_process';
import { once } from 'node:events';

const STOP_TIMEOUT_MS = 5000;
const PARENT_CHECK_MS = 500;

/** All programs that this one has started. They end together with it. */
const running = new Set();
let ending;

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => end(0));

// `kill` ends npm and the shell below it, but not this program, which only gets another parent.
const parent = process.ppid;
setInterval(() => process.ppid !== parent && end(0), PARENT_CHECK_MS).unref();

/**
 * Ends all started programs, then this one. Never returns; only the first call decides the exit code and the
 * message.
 */
export function end(code, reason) {
  if (!ending && reason) console.error(reason);
  ending ??= Promise.all([...running].map(stop)).then(() => process.exit(code));
  return ending;
}

/** Asks a program to end, and kills it when it does not. */
async function stop(child) {
  if (!running.has(child)) return;
  const insist = setTimeout(() => child.kill('SIGKILL'), STOP_TIMEOUT_MS);
  child.kill('SIGTERM');
  await once(child, 'exit');
  clearTimeout(insist);
}

function launch(command, args, options) {
  const child = spawn(command, args, options);
  running.add(child);
  child.once('exit', () => running.delete(child));
  if (ending) child.kill();
  return child;
}

/** Runs a command to its end. When it fails it has printed why, and this program ends too. */
export async function run(command, args) {
  if (!(await succeeds(command, args))) await end(1, `${command} ${args.join(' ')}: failed`);
}

export async function succeeds(command, args) {
  return (await exitCode(command, args)) === 0;
}

/** Runs a command to its end. */
export async function exitCode(command, args) {
  const child = launch(command, args, { stdio: 'inherit', shell: isScript(command) });
  const [code] = await once(child, 'exit');
  return code ?? 1;
}

/** Runs npm in the Node that runs this program. npm skips packages that the Node around it is too old for. */
export async function runNpm(...args) {
  const npm = process.env.npm_execpath ?? '';
  const options = ['--no-audit', '--no-fund', '--loglevel=error'];
  // An old npm warns about itself in a new Node.
  if (npm.endsWith('npm-cli.js')) await run(process.execPath, ['--no-deprecation', npm, ...args, ...options]);
  else await run('npm', [...args, ...options]);
}

/** Windows runs the programs of packages, which are command files, only through a shell. */
function isScript(command) {
  return process.platform === 'win32' && command !== process.execPath;
}

/** Runs a command beside others and returns its output. */
export async function runAndCapture(command, args) {
  const child = launch(command, args, { shell: isScript(command) });
  const printed = [];
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (bytes) => printed.push(bytes));
  const [code] = await once(child, 'close');
  return { succeeded: code === 0, printed: Buffer.concat(printed).toString() };
}

/**
 * Starts a built program. `ready` resolves with the message that it sends when it can be used, or with nothing
 * when it ended instead.
 */
export function start(file, args) {
  const child = launch(process.execPath, ['--enable-source-maps', file, ...args], {
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  });
  const ended = once(child, 'exit').then(() => undefined);
  return {
    ready: Promise.race([once(child, 'message').then(([message]) => message), ended]),
    ended,
    stop: () => stop(child),
  };
}
