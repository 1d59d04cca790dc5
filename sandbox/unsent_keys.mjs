/**
 * Runs the journeys and lists the keys of the `wire.ts` tables that the sandbox never sent, and whose features are
 * therefore untested.
 *
 *     node sandbox/unsent_keys.mjs
 */
import { spawnSync } from 'node:child_process';
import { appendFileSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

/** Set in the processes of the journeys, which preload this file. */
const { SENT_KEYS: recordsFolder } = process.env;

if (recordsFolder) recordSentMaps(join(recordsFolder, `${process.pid}.txt`));
else {
  process.chdir(join(import.meta.dirname, '..'));
  const folder = 'dist/sent_keys';
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  const NODE_OPTIONS = `--import ${pathToFileURL(import.meta.filename)}`;
  const env = { ...process.env, NODE_OPTIONS, SENT_KEYS: join(process.cwd(), folder) };
  spawnSync('npx', ['vitest', 'run', '--project', 'journeys'], { env, stdio: 'inherit' });
  report(folder);
}

/** Records the keys of each object that the sandbox serialises, one line for each set of keys. */
function recordSentMaps(file) {
  const known = new Set();
  const { stringify } = JSON;
  const note = (value) => {
    if (typeof value === 'string' && /^[{[]/.test(value)) {
      try {
        note(JSON.parse(value)); // the JSON inside a chat message
      } catch {}
    }
    if (typeof value !== 'object' || value === null) return;
    if (!Array.isArray(value)) {
      const keys = Object.keys(value).filter((key) => value[key] != null);
      const line = `${stringify(keys.sort())}\n`;
      if (!known.has(line)) appendFileSync(file, line);
      known.add(line);
    }
    for (const one of Object.values(value)) note(one);
  };
  JSON.stringify = (value, ...options) => {
    const [, , caller = ''] = new Error().stack.split('\n');
    if (/\/sandbox\/(?!web_pages|main)/.test(caller)) note(value);
    return stringify(value, ...options);
  };
}

function report(folder) {
  const tables = readdirSync('src', { recursive: true })
    .filter((path) => /wire\.ts$/.test(path) && !path.startsWith('telemetry'))
    .flatMap((path) => readTables(join('src', path)));
  const lines = readdirSync(folder).flatMap((name) =>
    readFileSync(join(folder, name), 'utf8').trim().split('\n'),
  );
  const carried = new Map(tables.map((table) => [table, new Set()]));
  for (const line of new Set(lines)) {
    // An object belongs to the table with most of its keys, the remaining keys to the next one.
    let left = JSON.parse(line);
    while (left.length > 0) {
      const shares = tables.map(({ keys }) => left.filter((key) => keys.has(key)).length);
      const most = Math.max(...shares);
      if (most === 0) break;
      const owners = tables.filter((_, at) => shares[at] === most);
      for (const owner of owners) for (const key of left) carried.get(owner).add(key);
      left = left.filter((key) => !owners[0].keys.has(key));
    }
  }
  const parameters = readParameters();
  for (const table of tables) {
    const unsent = [...table.keys]
      .filter(([key, name]) => !carried.get(table).has(key) && !parameters.has(`${table.name}.${name}`))
      .map(([, name]) => name);
    if (unsent.length > 0) console.log(`${table.name} (${table.path}): ${unsent.join(', ')}`);
  }
}

/** Reads the tables with their keys and names. Request paths are not keys. */
function readTables(path) {
  const source = readFileSync(path, 'utf8').replaceAll(/\/\*\*[\s\S]*?\*\/|^\s*\/\/.*$/gm, '');
  return [...source.matchAll(/export const (\w+) = textTable\(\{([\s\S]*?)\}\)/g)].map(
    ([, name, entries]) => ({
      path,
      name,
      keys: new Map(
        [...entries.matchAll(/(\w+): '([^']*)'/g)]
          .filter(([, entry]) => !/path$/i.test(entry))
          .map(([, entry, key]) => [key, entry]),
      ),
    }),
  );
}

/** The keys that the sandbox reads from requests, as `TABLE.KEY`. */
function readParameters() {
  const found = new Set();
  for (const path of readdirSync('sandbox', { recursive: true }).filter((name) => name.endsWith('.ts'))) {
    const source = readFileSync(join('sandbox', path), 'utf8');
    const tables = new Map();
    for (const [, names] of source.matchAll(/import \{([^}]*)\} from '#[^']*wire\.ts'/g))
      for (const [, name, alias = name] of names.matchAll(/(\w+)(?: as (\w+))?/g)) tables.set(alias, name);
    for (const [, table, key] of source.matchAll(/params(?:\.\w+\(|\[)(\w+)\.(\w+)/g))
      found.add(`${tables.get(table)}.${key}`);
  }
  return found;
}
