import { resolve } from 'node:path';
import type { Plugin, Rolldown } from 'vite';

/** Lists the files of the parts that the start needs. The host reads it together with the page. */
const LIST = 'start_files.json';

/**
 * As a file's first line, this lets the browser compile all functions while it loads the file. It would otherwise
 * compile each one at its first call, which takes a quarter of the signed-in start.
 */
const COMPILE_AHEAD = '//# allFunctionsCalledOnLoad';

/** Names of parts, each with its modules. */
type Parts = Readonly<Record<string, readonly string[]>>;

/**
 * Bundles each part, a list of modules with all their imports, into one file of the part's name, because a
 * browser loads many small files more slowly. Leaves out modules of earlier parts. The `later` ones are loaded
 * after the start. Fails the build when a listed module does not exist.
 */
export function startFiles(parts: Parts, later: Parts = {}): Plugin {
  const partOf = new Map<string, string>();
  const groups = [{ name: (id: string) => partOf.get(id), debugName: 'start files' }];
  const output = { codeSplitting: { groups, includeDependenciesRecursively: false } };
  return {
    name: 'start-files',
    apply: 'build',
    config: () => ({ build: { rolldownOptions: { output } } }),
    buildEnd(error) {
      if (error) return;
      partOf.clear();
      for (const [part, modules] of Object.entries({ ...parts, ...later })) {
        for (const id of importedBy(modules, this)) if (!partOf.has(id)) partOf.set(id, part);
      }
    },
    generateBundle: {
      order: 'post', // Vite adds lines of its own at the top
      handler(_, bundle) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
        for (const chunk of chunks) {
          if (chunk.name in parts || chunk.name in later) chunk.code = `${COMPILE_AHEAD}\n${chunk.code}`;
        }
        const files = chunks
          .filter(({ name }) => name in parts)
          .flatMap(({ fileName, viteMetadata }) => [fileName, ...(viteMetadata?.importedCss ?? [])]);
        this.emitFile({ type: 'asset', fileName: LIST, source: JSON.stringify(files) });
      },
    },
  };
}

/** These modules and everything that they import statically. */
function importedBy(files: readonly string[], context: Rolldown.PluginContext): Set<string> {
  const found = new Set<string>();
  const add = (id: string) => {
    if (found.has(id)) return;
    const info = context.getModuleInfo(id) ?? context.error(`${id} is no part of the page`);
    found.add(id);
    for (const imported of info.importedIds) add(imported);
  };
  for (const file of files) add(resolve(file));
  return found;
}
