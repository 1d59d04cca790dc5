import { readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { JsonReadError } from '#core/json.ts';
import { FolderInUseError } from './folder_lock.ts';
import { type Host, startHost } from './host.ts';

/**
 * Starts the host with the options `--config FILE [--page FOLDER] [--dev]` and the environment's PORT and
 * DATA_DIR. FOLDER is the built page, by default the folder `page` beside this program. With `--dev` it is the
 * folder of the sources, by default the working folder.
 */
export async function startFromCommandLine(args: string[], env: NodeJS.ProcessEnv): Promise<Host> {
  const values = readOptions(args);
  if (!values.config) throw new Problem('Say which deployment to use: --config FILE');
  const { dev = false, page = dev ? '.' : join(import.meta.dirname, 'page') } = values;
  const port = readPort(env['PORT'] || '4400');
  const dataDir = resolve(env['DATA_DIR'] || '.data');
  return startHost({
    config: readConfig(values.config),
    dataDir,
    port,
    page: resolve(page),
    dev,
  }).catch((error) => {
    throw explain(error, { port, dataDir, config: values.config, page });
  });
}

/** An error that the user can correct, printed without a stack trace. */
export class Problem extends Error {}

function explain(
  error: NodeJS.ErrnoException,
  { port, dataDir, config, page }: { port: number; dataDir: string; config?: string; page: string },
): Error {
  if (error.code === 'EADDRINUSE')
    return new Problem(`Port ${port} is taken. Choose another with PORT=NUMBER`);
  // A full disk (ENOSPC) is found while writing, when the error has no path.
  if (error.path?.startsWith(dataDir) || /^(SQLITE_|ENOSPC$)/.test(error.code ?? ''))
    return new Problem(`DATA_DIR ${dataDir}: ${error.message}`);
  if (error.code === 'ENOENT') return new Problem(`${resolve(page)} holds no built page`);
  if (error instanceof FolderInUseError)
    return new Problem(`${error.message}. Choose one with DATA_DIR=FOLDER`);
  if (error instanceof JsonReadError) return new Problem(`${config}: ${error.message}`);
  return error;
}

function readOptions(args: string[]) {
  try {
    return parseArgs({
      args,
      options: { config: { type: 'string' }, page: { type: 'string' }, dev: { type: 'boolean' } },
    }).values;
  } catch (error) {
    throw new Problem((error as Error).message);
  }
}

function readPort(text: string): number {
  const port = Number(text);
  if (Number.isInteger(port) && port >= 0 && port < 65536) return port;
  throw new Problem(`PORT: expected a number up to 65535, got "${text}"`);
}

function readConfig(path: string): unknown {
  try {
    return JSON.parse(readFileSync(path, 'utf8'));
  } catch (error) {
    throw new Problem(`${path}: ${(error as Error).message}`);
  }
}
