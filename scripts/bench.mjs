/** Bundles a program of `bench/` with the host, as a deployment does, and runs it. */
import { build } from 'rolldown';
import { nodeProgram } from './build.mjs';
import { run } from './programs.mjs';

const [name, ...args] = process.argv.slice(2);
const folder = `dist/bench/${name}`;

await build(nodeProgram('host', folder));
await build({ ...nodeProgram(name, folder), input: `./bench/${name}.ts` });
await run(process.execPath, [`${folder}/${name}.mjs`, ...args]);
