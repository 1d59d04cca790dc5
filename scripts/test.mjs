/** Installs what the checks need, runs all of them and prints one summary. */
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { installBrowser } from './browser.mjs';
import { installPackages } from './install.mjs';
import { runAndCapture, succeeds } from './programs.mjs';

await installPackages();
await installBrowser();

const [tests, ...checks] = await Promise.all([
  runTests(),
  check('format and lint', 'node_modules/.bin/biome', 'check', '--error-on-warnings'),
  check('types', 'node_modules/.bin/tsc', '--noEmit'),
  check('effects', process.execPath, 'scripts/check_effects.mjs'),
]);
for (const { name, succeeded, printed } of checks) {
  if (!succeeded) console.log(`\n${name}\n\n${printed}`);
}
const failedChecks = checks.filter(({ succeeded }) => !succeeded).length;
const failed = tests.failed + failedChecks;
const passed = tests.passed + checks.length - failedChecks;
console.log(`\n${passed} passed, ${failed} failed${tests.skipped ? `, ${tests.skipped} skipped` : ''}`);
process.exit(failed ? 1 : 0);

async function check(name, program, ...args) {
  return { name, ...(await runAndCapture(program, args)) };
}

/** Runs the tests in Node, in Chromium, and the journeys through the built application. */
async function runTests() {
  mkdirSync('dist', { recursive: true });
  const file = `dist/tests-${process.pid}.json`;
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${file}`];
  const succeeded = await succeeds('node_modules/.bin/vitest', ['run', ...reporters]);
  try {
    const { numPassedTests, numFailedTests, numPendingTests } = JSON.parse(readFileSync(file, 'utf8'));
    // An unreadable file or an error outside of any test also fails the run.
    const failed = succeeded ? 0 : Math.max(numFailedTests, 1);
    return { passed: numPassedTests, failed, skipped: numPendingTests };
  } catch {
    return { passed: 0, failed: 1, skipped: 0 }; // it has printed why it ended early
  } finally {
    rmSync(file, { force: true });
  }
}
