import { startSandbox } from './start_sandbox.ts';

/** The same port in every run if it is free, because devices store the addresses of pictures. */
const DEFAULT_PORT = 44100;

const options = { lively: true, log: process.env.SANDBOX_LOG === '1' };
const { deployment, notes, world, release } = process.env.SANDBOX_PORT
  ? await startSandbox({ ...options, port: Number(process.env.SANDBOX_PORT) })
  : await startSandbox({ ...options, port: DEFAULT_PORT }).catch(() => startSandbox(options));

const update = process.env.SANDBOX_UPDATE;
if (update)
  world.release = {
    version: '1.1.0',
    notes: '· 夜里的页面更柔和\n· 直播间打开得更快',
    forced: update === 'required',
  };

// `npm start` prints the notes. Run alone, the sandbox prints them with the deployment for a host.
if (process.send) process.send({ deployment, notes });
else console.log([...notes, JSON.stringify(deployment, null, 2)].join('\n'));

for (const event of ['SIGINT', 'SIGTERM', 'disconnect']) {
  process.once(event, () => void release().then(() => process.exit(0)));
}
