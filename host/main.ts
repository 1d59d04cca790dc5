/*
 * Starts the host from the command line, announces its address, and releases it on a signal or
 * when the parent process disconnects.
 */
import { Problem, startFromCommandLine } from './command_line.ts';

async function main(): Promise<void> {
  process.umask(0o077); // new files are readable only by the host's own user
  const host = await startFromCommandLine(process.argv.slice(2), process.env);
  let ending = false;
  const end = async () => {
    // Several of these events may arrive; only the first starts the release.
    if (ending) return;
    ending = true;
    await host.release();
    process.exit(0);
  };
  for (const event of ['SIGINT', 'SIGTERM', 'disconnect']) process.on(event, end);
  if (process.send) process.send({ ready: host.address });
  else console.log(host.address);
}

main().catch((error: unknown) => {
  console.error(error instanceof Problem ? error.message : error);
  process.exit(1);
});
