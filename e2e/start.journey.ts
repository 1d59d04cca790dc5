/*
 * Runs the start command in real processes and checks what it prints, which ports answer and how
 * it ends. The copies share one journey because they depend on each other: the second meets the
 * port taken by the first, and the friend joins the first one's sandbox and must find its
 * successor. Ports are picked while the test runs, and each copy writes its deployment under a
 * folder named after its port.
 */
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync, rmSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { readAppConfig } from '#data/app_config.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';

test('one command starts everything, and when one part ends, all end; a second person joins with another port', async () => {
  const port = await freePort();
  const ready = new RegExp(`Open http://127.0.0.1:${port}/\\w{32}/\n`);

  const first = start(port);
  await first.prints(ready);
  const config = JSON.parse(readFileSync(`dist/${port}/deployment.json`, 'utf8'));
  // The second port comes from the written configuration, so the checks cover a service besides
  // the page itself.
  const ports = [port, readAppConfig(config).services['plain']!.port];
  expect(await Promise.all(ports.map(answers))).toEqual([true, true]);

  const second = start(port);
  expect(await second.ended).toBe(1);
  // Compares the whole output, so the second copy must give up before it prints anything else.
  expect(second.printed()).toBe(`Port ${port} is taken. Choose another with PORT=NUMBER\n`);

  // The undefined value overrides the '0' that start() sets, and spawn leaves such variables out.
  // The friend thus runs without SANDBOX_PORT and looks for a copy to join.
  const friend = start(await freePort(), { SANDBOX_PORT: undefined });
  await friend.prints(/Open .*\n/);
  expect(friend.printed()).toContain(`Joins the sandbox of the copy on port ${port}.`);
  const address = /Open (.*)/.exec(friend.printed())![1]!;
  const signText = () => JSON.parse(readFileSync(`dist/${port}/deployment.json`, 'utf8')).signing.signText;
  // A failed request becomes a text as well, so polling goes on while the sandbox is being
  // replaced.
  const friendsPage = () => fetch(address).then((answer) => answer.text(), String);
  expect(await friendsPage()).toContain(config.signing.signText);

  first.program.kill('SIGINT');
  expect(await first.ended).toBe(0);
  expect(await Promise.all(ports.map(answers))).toEqual([false, false]);

  const third = start(port);
  await third.prints(ready);
  expect(signText()).not.toBe(config.signing.signText);
  await expect.poll(friendsPage, { timeout: 20_000 }).toContain(signText());
  // SIGKILL cannot be caught, so the sandbox has no chance to announce its end. The copy has to
  // notice by itself, and ends with 1 instead of 0.
  process.kill(childOf(third.program, 'sandbox.mjs'), 'SIGKILL');
  expect(await third.ended).toBe(1);
  expect(third.printed()).toContain('The sandbox has stopped.');
  expect(await answers(port)).toBe(false);

  // npm runs the script in a shell, and `kill` ends only those two.
  const fourth = start(port, {}, ['sh', '-c', '"$0" scripts/run.cjs start; exit', process.execPath]);
  await fourth.prints(ready);
  fourth.program.kill('SIGTERM');
  await fourth.ended;
  expect(await answers(port)).toBe(false);
});

function start(
  port: number,
  env: NodeJS.ProcessEnv = {},
  command = [process.execPath, 'scripts/run.cjs', 'start'],
) {
  onTestFinished(() => rmSync(`dist/${port}`, { recursive: true, force: true }));
  // NODE_ENV is taken out because the copy would otherwise inherit the value of the test run.
  // Entries in env come later in the spread and win over these.
  const own = { NODE_ENV: undefined, PORT: String(port), SANDBOX_PORT: '0', DATA_DIR: temporaryFolder() };
  const program = spawn(command[0]!, command.slice(1), { env: { ...process.env, ...own, ...env } });
  onTestFinished(() => void program.kill('SIGTERM'));
  let printed = '';
  for (const stream of [program.stdout, program.stderr]) stream.on('data', (text) => (printed += text));
  return {
    program,
    printed: () => printed,
    // Looks at everything printed so far, so a text that appeared before the call counts too.
    prints: (text: RegExp) => expect.poll(() => printed, { timeout: 50_000 }).toMatch(text),
    ended: once(program, 'close').then(([code]) => code as number),
  };
}

function childOf({ pid }: ChildProcess, program: string): number {
  const { stdout } = spawnSync('ps', ['-o', 'pid=,args=', '--ppid', String(pid)], { encoding: 'utf8' });
  // A line such as " 4711 node sandbox.mjs" gives 4711, since parsing stops after the digits.
  // Without a match the result is NaN.
  return Number.parseInt(stdout.split('\n').find((line) => line.includes(program)) ?? '', 10);
}

async function answers(port: number): Promise<boolean> {
  // Any response counts, even one with an error status, because fetch rejects only when none
  // arrives.
  return fetch(`http://127.0.0.1:${port}/`).then(
    () => true,
    () => false,
  );
}

async function freePort(): Promise<number> {
  // Port 0 lets the system choose a free one.
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  // The port must be released before it is returned, or the copy could not listen on it.
  await new Promise((closed) => server.close(closed));
  return port;
}
