import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { build } from 'rolldown';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { DatabaseSchema } from '#platform/platform.ts';
import { type Sandbox, startSandbox } from '#sandbox/sandbox.ts';
import { connectToHost } from '#testing/connect_to_host.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';

vi.setConfig({ testTimeout: 30_000 }); // programs are started

let sandbox: Sandbox;
const folder = mkdtempSync(join(tmpdir(), 'porchlight-'));
const config = join(folder, 'deployment.json');
beforeAll(async () => {
  symlinkSync(resolve('node_modules'), join(folder, 'node_modules'));
  writeFileSync(join(folder, 'index.html'), '<script type="application/json" id="boot"></script>');
  sandbox = await startSandbox();
  writeFileSync(config, JSON.stringify(sandbox.deployment));
  await build({
    input: './host/main.ts',
    platform: 'node',
    external: /^[^#./]/, // packages stay where they are installed
    output: { file: join(folder, 'host.mjs'), codeSplitting: false },
  });
});
afterAll(async () => {
  await sandbox.release();
  rmSync(folder, { recursive: true });
});

function start(args: string[], env: Record<string, string>): ChildProcess {
  const program = fork(join(folder, 'host.mjs'), args, { env: { ...process.env, ...env }, silent: true });
  releaseAfterTest({ release: () => program.kill('SIGKILL') });
  return program;
}

async function startReady(dataDir: string) {
  const program = start(['--config', config, '--page', folder], { PORT: '0', DATA_DIR: dataDir });
  const [message] = (await once(program, 'message')) as [{ ready: string }];
  return { program, address: message.ready };
}

test('says in one line what keeps it from starting', async () => {
  const other = createServer().listen(0, '127.0.0.1');
  releaseAfterTest({ release: () => other.close() });
  await once(other, 'listening');
  const { port } = other.address() as { port: number };
  const { chat: _, ...services } = sandbox.deployment.services;
  const incomplete = join(folder, 'incomplete.json');
  writeFileSync(incomplete, JSON.stringify({ ...sandbox.deployment, services }));
  const broken = join(folder, 'broken.json');
  writeFileSync(broken, '{');

  const cases: [string, string[], string, string][] = [
    ['no deployment', [], '0', 'Say which deployment to use: --config FILE'],
    ['no such file', ['--config', 'none.json'], '0', 'none.json: ENOENT'],
    ['not JSON', ['--config', broken], '0', `${broken}: Expected property name`],
    ['a missing entry', ['--config', incomplete], '0', `${incomplete}: services.chat: missing`],
    ['a taken port', ['--config', config, '--page', folder], String(port), `Port ${port} is taken.`],
    ['no port', ['--config', config], 'abc', 'PORT: expected a number up to 65535, got "abc"'],
    ['an unknown option', ['--confg', config], '0', "Unknown option '--confg'"],
  ];
  const found = await Promise.all(
    cases.map(async ([name, args, PORT, expected]) => {
      const program = start(args, { PORT, DATA_DIR: temporaryFolder() });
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
  const first = await startReady(dataDir);
  const { database, settings } = await connectToHost(first.address);
  const notes = await database.open('notes', schema);
  await Promise.all([notes.change("insert into note values ('a')"), settings.write('count', 1)]);
  first.program.kill('SIGKILL');
  await once(first.program, 'exit');

  const second = await startReady(dataDir);
  const again = await connectToHost(second.address);
  expect(await (await again.database.open('notes', schema)).query('select * from note')).toEqual([
    { text: 'a' },
  ]);
  expect(await again.settings.load()).toEqual(new Map([['count', 1]]));
  second.program.kill('SIGTERM');
  expect(await once(second.program, 'exit')).toEqual([0, null]);
});
