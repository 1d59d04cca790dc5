/*
 * Runs the built host as a separate process and checks its output, its exit codes and what remains
 * on disk. The program is built once, and each test starts its own processes from it. The second
 * test uses one data folder twice: the first process writes and is killed, the next must find the
 * data.
 */
import { once } from 'node:events';
import { mkdirSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { DatabaseSchema } from '#platform/platform.ts';
import { connectToHost } from '#testing/connect_to_host.ts';
import { buildHostProgram, type HostProgram } from '#testing/host_program.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';

let host: HostProgram;
beforeAll(async () => {
  host = await buildHostProgram();
});
afterAll(() => host.release());

test('prints why it cannot start, and exits', async () => {
  const program = host.start([], {});
  // Collecting starts before the wait for the exit, so that no output is missed.
  const told = program.stderr!.toArray();
  expect(await once(program, 'exit')).toEqual([1, null]);
  expect(Buffer.concat(await told).toString()).toBe('Say which deployment to use: --config FILE\n');
});

test('keeps acknowledged data when killed, readable only by its own user; exits when asked', async () => {
  const dataDir = temporaryFolder();
  mkdirSync(join(dataDir, 'databases'), { mode: 0o755 }); // as an older version created it
  const schema: DatabaseSchema = {
    version: 1,
    create: (executor) => executor.execute('create table note (text text)'),
    upgrade: async () => {},
  };
  const first = await host.startReady(dataDir);
  const { database, settings } = await connectToHost(first.address);
  const notes = await database.open('notes', schema);
  await Promise.all([notes.change("insert into note values ('a')"), settings.write('count', 1)]);
  // Keeps the permission bits of group and others. The older folder starts with 0o055 here, so the
  // host must have tightened it.
  const modes = readdirSync(dataDir).map((name) => statSync(join(dataDir, name)).mode & 0o077);
  expect(modes.filter((others) => others !== 0)).toEqual([]);
  // SIGKILL cannot be handled, so only what was already stored can survive.
  first.program.kill('SIGKILL');
  await once(first.program, 'exit');

  const second = await host.startReady(dataDir);
  const again = await connectToHost(second.address);
  expect(await (await again.database.open('notes', schema)).query('select * from note')).toEqual([
    { text: 'a' },
  ]);
  expect(await again.settings.load()).toEqual(new Map([['count', 1]]));
  second.program.kill('SIGTERM');
  expect(await once(second.program, 'exit')).toEqual([0, null]);
});
