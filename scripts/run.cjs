/**
 * Runs a script of this folder: `node scripts/run.cjs start`. The others need a late Node. This file must also run
 * on an old one, so it uses old JavaScript and no modules.
 */
const { engines } = require('../package.json');
const { node: version } = process.versions;

process.chdir(`${__dirname}/..`);
const needed = engines.node.replace('>=', '');
const isOlderThan = (other) => version.localeCompare(other, 'en', { numeric: true }) < 0;
const tooOld = `Porchlight needs Node ${needed} or later. This is Node ${version}.`;

if (isOlderThan('16')) {
  console.error(tooOld);
  process.exitCode = 1;
} else if (isOlderThan(needed)) {
  import('./own_node.mjs').then(({ runWithOwnNode }) => runWithOwnNode(tooOld));
} else {
  import(`./${process.argv[2]}.mjs`);
}
