import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { delimiter, resolve } from 'node:path';
import { run } from './programs.mjs';

/** npm writes this list of installed packages last, so without it an install was interrupted. */
const INSTALLED = 'node_modules/.package-lock.json';

/** The oldest version of Node on which all packages run, and the version to install where Node is older. */
const MIN_NODE_VERSION = '22.19';
const OWN_NODE = `node-${process.platform === 'win32' ? 'win' : process.platform}-${process.arch}@24.24.0`;

/** Installs missing packages. Afterwards `node` is a version that runs every program here. */
export async function installPackages() {
  process.env.PATH = `${resolve('node_modules/.bin')}${delimiter}${process.env.PATH}`;
  if (!isInstalled()) await installLocked();
  if (nodeVersion().localeCompare(MIN_NODE_VERSION, 'en', { numeric: true }) >= 0) return;
  console.log(`Installing a Node of its own, as this one is older than ${MIN_NODE_VERSION} ...`);
  await run('npm', ['install', '--no-save', '--no-audit', '--no-fund', '--loglevel=error', OWN_NODE]);
}

/** Asks the `node` command itself, because `npm install` removes a version that was installed here. */
function nodeVersion() {
  return spawnSync('node', ['-p', 'process.versions.node'], { encoding: 'utf8' }).stdout;
}

async function installLocked() {
  console.log('Installing packages ...');
  // `ci` deletes all packages first. `install` would accept a package that is only partly there.
  const command = existsSync(INSTALLED) ? 'install' : 'ci';
  rmSync(INSTALLED, { force: true });
  await run('npm', [command, '--no-audit', '--no-fund', '--loglevel=error']);
}

function isInstalled() {
  const wanted = readPackages('package-lock.json');
  const present = readPackages(INSTALLED);
  return Object.entries(wanted).every(([path, { version, optional }]) => {
    if (path === '') return true; // the project itself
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
