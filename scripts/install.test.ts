import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporary_folder.ts';

test('makes whole what an install that was cut off has left', () => {
  const folder = temporaryFolder();
  const run = (program: string, ...args: string[]) =>
    execFileSync(program, args, { cwd: folder, stdio: 'pipe' });
  const write = (file: string, content: object) => writeFileSync(join(folder, file), JSON.stringify(content));
  mkdirSync(join(folder, 'lamp'));
  write('lamp/package.json', { name: 'lamp', version: '1.0.0' });
  write('lamp/light.json', {});
  run('npm', 'pack', './lamp');
  write('package.json', { private: true, dependencies: { lamp: 'file:lamp-1.0.0.tgz' } });
  run('npm', 'install', '--no-audit', '--no-fund');

  const file = join(folder, 'node_modules/lamp/light.json');
  rmSync(file);
  rmSync(join(folder, 'node_modules/.package-lock.json'));
  const module = resolve('scripts/install.mjs');
  run(process.execPath, '-e', `import(${JSON.stringify(module)}).then((one) => one.installPackages())`);
  expect(existsSync(file)).toBe(true);
});
