import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { delimiter, dirname } from 'node:path';
import { offerOwnNode } from './own_node.mjs';
import { runNpm } from './programs.mjs';

/** Written after a complete install. It names what was wanted and what npm has installed. */
const COMPLETE = 'node_modules/.complete';
const INSTALL = ['ci', '--include=dev', '--prefer-offline']; // also where NODE_ENV is `production`

/**
 * Installs the locked packages, unless the last install was this one. An install that was interrupted, or made by
 * an older Node, lacks packages that npm calls optional, such as the bundler's own program.
 */
export async function installPackages() {
  process.env.PATH = `${dirname(process.execPath)}${delimiter}${process.env.PATH}`;
  if (read(COMPLETE) !== fingerprint()) {
    console.log('Installing packages ...');
    await runNpm(...INSTALL);
    writeFileSync(COMPLETE, fingerprint());
  }
  offerOwnNode();
}

function fingerprint() {
  const machine = `${process.platform} ${process.arch}`;
  const files = ['package-lock.json', 'node_modules/.package-lock.json'].map(read);
  return createHash('sha256')
    .update([machine, ...INSTALL, ...files].join('\n'))
    .digest('hex');
}

function read(file) {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return '';
  }
}
