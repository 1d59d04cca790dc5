import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { DatabaseSchema } from '#platform/platform.ts';
import { connectToHost } from '#testing/connect_to_host.ts';
import { buildHostProgram, type HostProgram } from '#testing/host_program.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';

let host: HostProgram;
beforeAll(async () => {
  host = await buildHostProgram();
});
afterAll(() => host.release());

test('says in one line what keeps it from starting', async () => {
  const other = createServer().listen(0, '127.0.0.1');
  releaseAfterTest({ release: () => other.close() });
  await once(other, 'listening');
  const { port } = other.address() as { port: number };
  const { sandbox, folder, config, start } = host;
  const { chat: _, ...services } = sandbox.deployment.services;
  const incomplete = join(folder, 'incomplete.json');
  writeFileSync(incomplete, JSON.stringify({ ...sandbox.deployment, services }));
  const broken = join(folder, 'broken.json');
  writeFileSync(broken, '{');

  const cases: [string, string[], string, string, dataDir?: string][] = [
    ['no deployment', [], '0', 'Say which deployment to use: --config FILE'],
    ['no such file', ['--config', 'none.json'], '0', 'none.json: ENOENT'],
    ['not JSON', ['--config', broken], '0', `${broken}: Expected property name`],
    ['a missing entry', ['--config', incomplete], '0', `${incomplete}: services.chat: missing`],
    ['a taken port', ['--config', config, '--page', folder], String(port), `Port ${port} is taken.`],
    ['a file as data folder', ['--config', config], '0', `DATA_DIR ${config}: EEXIST`, config],
    ['no port', ['--config', config], 'abc', 'PORT: expected a number up to 65535, got "abc"'],
    ['an unknown option', ['--confg', config], '0', "Unknown option '--confg'"],
  ];
  const found = await Promise.all(
    cases.map(async ([name, args, PORT, expected, dataDir = temporaryFolder()]) => {
      const program = start(args, { PORT, DATA_DIR: dataDir });
      const told = program.stderr!.toArray().then((pieces) => Buffer.concat(pieces).toString().trim());
      const [code] = await once(program, 'exit');
      return [name, code, (await told).split('\n').length, (await told).slice(0, expected.length)];
    }),
  );
  expect(found).toEqual(cases.map(([name, , , expected]) => [name, 1, 1, expected]));
});

test('keeps what it has acknowledged even when it is killed, and ends cleanly when asked', async () => {
  const dataDir = temporaryFolder();
  const schema: DatabaseSchema = {
    version: 1,
    create: (executor) => executor.execute('create table note (text text)'),
    upgrade: async () => {},
  };
  const first = await host.startReady(dataDir);
  const { database, settings } = await connectToHost(first.address);
  const notes = await database.open('notes', schema);
  await Promise.all([notes.change("insert into note values ('a')"), settings.write('count', 1)]);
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
