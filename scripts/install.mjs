import { existsSync, readFileSync, rmSync } from 'node:fs';
import { run } from './programs.mjs';

/** What stands in node_modules. npm writes it last: without it an install was cut off. */
const INSTALLED = 'node_modules/.package-lock.json';

/** Installs the packages unless node_modules holds what the lock file says. */
export async function installPackages() {
  if (isInstalled()) return;
  console.log('Installing packages, which can take a few minutes the first time ...');
  // `ci` begins with deleting them all; `install` would take a package that is there in part for whole.
  const command = existsSync(INSTALLED) ? 'install' : 'ci';
  rmSync(INSTALLED, { force: true });
  await run('npm', [command, '--no-audit', '--no-fund', '--loglevel=error']);
}

function isInstalled() {
  const wanted = readPackages('package-lock.json');
  const present = readPackages(INSTALLED);
  return Object.entries(wanted).every(([path, { version, optional }]) => {
    if (path === '') return true; // this project itself
    return path in present ? present[path].version === version : optional;
  });
}

function readPackages(file) {
  try {
    return JSON.parse(readFileSync(file, 'utf8')).packages;
  } catch {
    return {};
  }
}
