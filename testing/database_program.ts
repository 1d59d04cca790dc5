import { type ChildProcess, fork } from 'node:child_process';
import { join } from 'node:path';
import { build } from 'rolldown';
import { HostConnection } from '#platform/host_connection.ts';
import type { PageFunctions } from '#platform/host_protocol.ts';
import { PageDatabases } from '#platform/page_databases.ts';
import type { HostProgram } from './host_program.ts';
import { releaseAfterTest } from './release_after_test.ts';

export interface RunningDatabases {
  readonly program: ChildProcess;
  readonly database: PageDatabases;
  readonly connection: HostConnection;
}

/**
 * Builds a program that contains only the host's databases, reached as the page reaches them. It starts three
 * times as fast as the host, for tests that start many. Returns a function that starts it with a data folder.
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
    const connection = releaseAfterTest(
      new HostConnection(
        '',
        functions,
        () => socketTo(program),
        async () => '',
      ),
    );
    const database = new PageDatabases(connection);
    return { program, database, connection };
  };
}

/** Adapts the channel of a forked process to the socket that a `HostConnection` expects. */
function socketTo(program: ChildProcess): WebSocket {
  const socket = Object.assign(new EventTarget(), {
    send: (message: string) => program.send(message, () => {}), // the 'exit' event reports failures
    close: () => {},
  });
  setImmediate(() => socket.dispatchEvent(new Event('open'))); // the channel buffers earlier messages
  program.on('message', (data) => socket.dispatchEvent(new MessageEvent('message', { data })));
  program.on('exit', () => socket.dispatchEvent(new Event('close')));
  return socket as unknown as WebSocket;
}
