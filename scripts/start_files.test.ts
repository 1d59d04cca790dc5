/*
 * Builds a small page with Vite and the `startFiles` plugin, then checks which files come out and
 * which of them `start_files.json` lists. `buildParts` writes the same sources into a temporary
 * folder for each build and returns the output, kept in memory, as a map from file name to
 * content, which the tests then search.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build, type Rolldown } from 'vite';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { startFiles } from './start_files.ts';

/**
 * `main.js` and `home.js` both import `shared.js`, so it has to land in whichever part comes
 * first. `rare.js` is in no part but uses `tab.js`, so that module is wanted both inside and
 * outside the parts.
 */
const sources = {
  'index.html': `<script type="module" src="/main.js"></script>`,
  'main.js': `import { shared } from './shared.js'; import('./home.js'); import('./rare.js'); shared('main');`,
  'home.js': `import { shared } from './shared.js'; import { tab } from './tab.js'; shared('home', tab);`,
  'rare.js': `import { tab } from './tab.js'; console.log('rare', tab);`,
  'tab.js': `import './tab.css'; export const tab = 'a tab';`,
  'tab.css': `.tab { color: red }`,
  'shared.js': `export const shared = (...words) => console.log('shared', words);`,
};

async function buildParts(parts: Record<string, string[]>, later: Record<string, string[]> = {}) {
  const folder = temporaryFolder();
  for (const [name, source] of Object.entries(sources)) writeFileSync(join(folder, name), source);
  const inFolder = (named: Record<string, string[]>) =>
    Object.fromEntries(
      Object.entries(named).map(([part, names]) => [part, names.map((name) => join(folder, name))]),
    );
  const output = (await build({
    configFile: false,
    logLevel: 'silent',
    root: folder,
    plugins: [startFiles(inFolder(parts), inFolder(later))],
    build: { write: false },
  })) as Rolldown.RolldownOutput;
  return new Map(
    output.output.map((file) => [file.fileName, file.type === 'chunk' ? file.code : file.source]),
  );
}

test('bundles each part into one file, without the modules of earlier parts, and lists the files', async () => {
  const files = await buildParts({ first: ['main.js'], home: ['home.js'] });
  const listed: string[] = JSON.parse(String(files.get('start_files.json')));
  // Takes off the folder and the hash: `assets/first-Ab12.js` becomes `first.js`.
  const plain = listed.map((name) => name.replace(/^assets\/(\w+)-.*\./, '$1.'));
  expect(plain.sort()).toEqual(['first.js', 'home.css', 'home.js']);
  const home = String(files.get(listed.find((name) => /home.*js$/.test(name))!));
  expect(home).toContain('a tab');
  // The browser only reads this at the very top, where Vite puts lines of its own too.
  expect(home).toMatch(/^\/\/# allFunctionsCalledOnLoad\n/);
  expect(home).not.toContain('shared');
});

test('bundles a later part too, but does not list it', async () => {
  const files = await buildParts({ first: ['main.js'] }, { home: ['home.js'] });
  // The pattern allows a single entry, so a listed file of `home` would not match.
  expect(String(files.get('start_files.json'))).toMatch(/^\["assets\/first-[^"]*"\]$/);
  expect([...files.keys()].some((name) => /^assets\/home-.*js$/.test(name))).toBe(true);
});

test('fails the build when a module is missing', async () => {
  // `resolve` gives a path for a missing file too. The build fails later, when the plugin finds no
  // module with that id.
  await expect(buildParts({ first: ['main.js'], home: ['renamed.js'] })).rejects.toThrow(
    /renamed\.js is no part/,
  );
});
