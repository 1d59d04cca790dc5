import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporary_folder.ts';

test('completes an install that was interrupted, or that another Node left incomplete', () => {
  const folder = temporaryFolder();
  const run = (program: string, ...args: string[]) =>
    execFileSync(program, args, {
      cwd: folder,
      stdio: 'pipe',
      env: { ...process.env, NODE_ENV: 'production' }, // npm then leaves out what only the build needs
    });
  const write = (file: string, content: object) => writeFileSync(join(folder, file), JSON.stringify(content));
  const lamp = { name: 'lamp', version: '1.0.0' };
  const project = { name: 'house', version: '1.0.0', devDependencies: { lamp: 'file:lamp.tgz' } };
  const packages = {
    '': project,
    'node_modules/lamp': { version: '1.0.0', resolved: 'file:lamp.tgz', dev: true },
  };
  write('package.json', project);
  write('package-lock.json', { ...project, lockfileVersion: 3, packages });
  mkdirSync(join(folder, 'package'));
  write('package/package.json', lamp);
  write('package/light.json', {});
  run('tar', '-czf', 'lamp.tgz', 'package');
  mkdirSync(join(folder, 'node_modules/lamp'), { recursive: true });
  write('node_modules/lamp/package.json', lamp); // the install was interrupted here

  const module = resolve('scripts/install.mjs');
  const install = () =>
    run(process.execPath, '-e', `import(${JSON.stringify(module)}).then((one) => one.installPackages())`);
  const light = join(folder, 'node_modules/lamp/light.json');
  expect(install().toString()).toContain('Installing packages');
  expect(existsSync(light)).toBe(true);
  expect(install().toString()).toBe('');

  rmSync(join(folder, 'node_modules/lamp'), { recursive: true });
  write('node_modules/.package-lock.json', { ...project, lockfileVersion: 3, packages: {} });
  install();
  expect(existsSync(light)).toBe(true);
}, 180_000);
