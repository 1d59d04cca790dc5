import { type ChildProcess, fork } from 'node:child_process';
import { join } from 'node:path';
import { build } from 'rolldown';
import { HostLine } from '#platform/host_line.ts';
import { PageDatabases } from '#platform/page_databases.ts';
import type { PageFunctions } from '#platform/remote.ts';
import type { HostProgram } from './host_program.ts';
import { releaseAfterTest } from './release_after_test.ts';

export interface RunningDatabases {
  readonly program: ChildProcess;
  readonly database: PageDatabases;
  readonly line: HostLine;
}

/**
 * The host's databases as a program of their own, reached as the page reaches them. It starts in a third of
 * the host's time: for tests that need many. Gives what starts it with a data folder.
 */
export async function buildDatabaseProgram({
  folder,
}: HostProgram): Promise<(dataDir: string) => RunningDatabases> {
  const file = join(folder, 'databases.mjs');
  await build({
    input: './testing/database_program_main.ts',
    platform: 'node',
    external: /^[^#./]/,
    output: { file, codeSplitting: false },
  });
  return (dataDir) => {
    const program = fork(file, [join(dataDir, 'databases')]);
    releaseAfterTest({ release: () => program.kill('SIGKILL') });
    const functions = { buildSchema: (...values) => database.buildSchema(...values) } as PageFunctions;
    const line = releaseAfterTest(
      new HostLine(
        '',
        functions,
        () => socketTo(program),
        async () => '',
      ),
    );
    const database = new PageDatabases(line);
    return { program, database, line };
  };
}

/** The channel to a forked process, as the socket that a line expects. */
function socketTo(program: ChildProcess): WebSocket {
  const socket = Object.assign(new EventTarget(), {
    send: (message: string) => program.send(message, () => {}), // 'exit' tells of a failure
    close: () => {},
  });
  setImmediate(() => socket.dispatchEvent(new Event('open'))); // the channel keeps what comes too early
  program.on('message', (data) => socket.dispatchEvent(new MessageEvent('message', { data })));
  program.on('exit', () => socket.dispatchEvent(new Event('close')));
  return socket as unknown as WebSocket;
}
