import { existsSync, readFileSync } from 'node:fs';
import { run } from './programs.mjs';

/** Installs the packages unless node_modules holds what the lock file says. */
export async function installPackages() {
  if (isInstalled()) return;
  console.log('Installing packages, which can take a few minutes the first time ...');
  const command = existsSync('node_modules') ? 'install' : 'ci'; // `ci` begins with deleting them all
  await run('npm', [command, '--no-audit', '--no-fund', '--loglevel=error']);
}

function isInstalled() {
  const wanted = readPackages('package-lock.json');
  const present = readPackages('node_modules/.package-lock.json');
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
