import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { build } from 'rolldown';
import type { Sandbox } from '#sandbox/sandbox.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import { releaseAfterTest } from './release_after_test.ts';

/** The host as a separate program with a sandbox, built once for the tests of a file. */
export interface HostProgram {
  readonly sandbox: Sandbox;
  /** A folder for the tests' own files. */
  readonly folder: string;
  /** The deployment file that points to the sandbox. */
  readonly config: string;
  start(args: string[], env: Record<string, string>): ChildProcess;
  /** Starts the host with a data folder and waits until it can be used. */
  startReady(dataDir: string): Promise<{ program: ChildProcess; address: string }>;
  release(): Promise<void>;
}

export async function buildHostProgram(): Promise<HostProgram> {
  const folder = mkdtempSync(join(tmpdir(), 'porchlight-'));
  const config = join(folder, 'deployment.json');
  symlinkSync(resolve('node_modules'), join(folder, 'node_modules'));
  writeFileSync(join(folder, 'index.html'), '<script type="application/json" id="boot"></script>');
  const sandbox = await startSandbox();
  writeFileSync(config, JSON.stringify(sandbox.deployment));
  await build({
    input: './host/main.ts',
    platform: 'node',
    external: /^[^#./]/, // packages are not bundled
    output: { file: join(folder, 'host.mjs'), codeSplitting: false },
  });

  const start: HostProgram['start'] = (args, env) => {
    const program = fork(join(folder, 'host.mjs'), args, { env: { ...process.env, ...env }, silent: true });
    releaseAfterTest({ release: () => program.kill('SIGKILL') });
    return program;
  };
  return {
    sandbox,
    folder,
    config,
    start,
    async startReady(dataDir) {
      const program = start(['--config', config, '--page', folder], { PORT: '0', DATA_DIR: dataDir });
      const [message] = (await once(program, 'message')) as [{ ready: string }];
      return { program, address: message.ready };
    },
    async release() {
      await sandbox.release();
      rmSync(folder, { recursive: true });
    },
  };
}
