import { startSandbox } from './sandbox.ts';

const { deployment, notes, release } = await startSandbox({
  port: Number(process.env.SANDBOX_PORT ?? 0),
  lively: true,
  log: process.env.SANDBOX_LOG === '1',
});

// The starting program prints the notes; by itself the sandbox does, with what a host needs to find it.
if (process.send) process.send({ deployment, notes });
else console.log([...notes, JSON.stringify(deployment, null, 2)].join('\n'));

for (const event of ['SIGINT', 'SIGTERM', 'disconnect']) {
  process.once(event, () => void release().then(() => process.exit(0)));
}
