import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build as bundle } from 'rolldown';
import { build as buildPage } from 'vite';

/** The bundler's options for host and sandbox. Packages are not bundled. */
export function nodeProgram(name, folder) {
  return {
    input: `./${name}/main.ts`,
    platform: 'node',
    external: /^[^#./]/,
    output: { file: `${folder}/${name}.mjs`, sourcemap: true, codeSplitting: false },
  };
}

/** Builds the page, the host and the sandbox. */
export async function build(folder) {
  await Promise.all([
    buildPage({ logLevel: 'warn', build: { outDir: resolve(folder, 'page') } }),
    bundle(nodeProgram('host', folder)),
    bundle(nodeProgram('sandbox', folder)),
  ]);
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) await build(process.argv[2] ?? 'dist');
