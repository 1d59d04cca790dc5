/*
 * Runs startFromCommandLine against a sandbox deployment, files on disk and a port that is really
 * taken, and checks the Problem that comes out of each wrong start. The set-up writes a complete
 * configuration, one that lacks a service and one that is not JSON. A single loop then goes
 * through a table of cases, so that another kind of failure needs only another row.
 */
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { Problem, startFromCommandLine } from './command_line.ts';

test('explains in one line why the host does not start', async () => {
  // Port 0 lets the system pick a free port, which then stays taken until the test ends.
  const other = createServer().listen(0, '127.0.0.1');
  releaseAfterTest({ release: () => other.close() });
  await once(other, 'listening');
  const { port } = other.address() as { port: number };
  const { deployment } = releaseAfterTest(await startSandbox());
  const folder = temporaryFolder();
  const write = (name: string, content: string) => {
    const file = join(folder, name);
    writeFileSync(file, content);
    return file;
  };
  write('index.html', '<script type="application/json" id="boot"></script>');
  const config = write('deployment.json', JSON.stringify(deployment));
  const { chat: _, ...services } = deployment.services;
  const incomplete = write('incomplete.json', JSON.stringify({ ...deployment, services }));
  const broken = write('broken.json', '{');

  const damaged = temporaryFolder();
  // The case with this folder expects the complaint about the missing page, not one about the
  // lock.
  writeFileSync(join(damaged, 'lock'), 'damaged'.repeat(1000));

  // Each row holds a name, the arguments, PORT, the start of the expected message and, where it
  // matters, the data folder.
  const cases: [string, string[], string, string, dataDir?: string][] = [
    ['no deployment', [], '0', 'Say which deployment to use: --config FILE'],
    ['no such file', ['--config', 'none.json'], '0', 'none.json: ENOENT'],
    ['not JSON', ['--config', broken], '0', `${broken}: Expected property name`],
    ['a missing entry', ['--config', incomplete], '0', `${incomplete}: services.chat: missing`],
    ['no page', ['--config', config, '--page', 'none'], '0', `${join(process.cwd(), 'none')} holds no built`],
    ['a taken port', ['--config', config, '--page', folder], String(port), `Port ${port} is taken.`],
    ['a file as data folder', ['--config', config], '0', `DATA_DIR ${config}: EEXIST`, config],
    ['no port', ['--config', config], 'abc', 'PORT: expected a number up to 65535, got "abc"'],
    [
      'a damaged lock does not stop the host',
      ['--config', config, '--page', 'none'],
      '0',
      `${join(process.cwd(), 'none')} holds`,
      damaged,
    ],
    ['an unknown option', ['--confg', config], '0', "Unknown option '--confg'"],
  ];
  // The default is evaluated anew for each row, so the cases share no data folder.
  for (const [name, args, PORT, expected, dataDir = temporaryFolder()] of cases) {
    // A start that succeeds would yield a Host here and fail the next check.
    const problem = await startFromCommandLine(args, { PORT, DATA_DIR: dataDir }).catch((error) => error);
    expect(problem, name).toBeInstanceOf(Problem);
    expect(problem.message.slice(0, expected.length), name).toBe(expected);
    expect(problem.message, name).not.toContain('\n');
  }
});
