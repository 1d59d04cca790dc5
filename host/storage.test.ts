/*
 * Exercises the storage classes on real temporary folders. Several tests store something and then
 * build a second object on the same folder, which can know only what reached the disk. Failures
 * are provoked by real obstacles, such as a folder where the temporary file should go, or by a
 * format or stream that throws.
 */
import {
  mkdirSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { FolderFiles } from './files.ts';
import { MapFile } from './map_file.ts';
import { FileSecrets } from './secrets.ts';
import { FileSettings } from './settings.ts';

// Without this, the silenced console.warn and its call count would carry over into the next test.
afterEach(() => vi.restoreAllMocks());

test('settings survive a restart, including the last of many writes', async () => {
  const folder = temporaryFolder();
  const settings = new FileSettings(folder);
  // The writes are started together without waiting, so they overlap. The counts run from 0 to 49,
  // and the last must win.
  const writes = Array.from({ length: 50 }, (_, count) => settings.write('count', count));
  writes.push(
    settings.write('texts', ['a', 'b']),
    settings.write('gone', true),
    settings.write('gone', null),
  );
  await Promise.all(writes);
  const again = await new FileSettings(folder).load();
  expect(Object.fromEntries(again)).toEqual({ count: 49, texts: ['a', 'b'] });
  expect(readdirSync(folder)).toEqual(['settings.json']);
});

test('after a failed write the next one writes everything', async () => {
  const folder = temporaryFolder();
  const settings = new FileSettings(folder);
  // A folder at this path makes opening the temporary file fail, until rmdirSync removes it.
  const inTheWay = join(folder, 'settings.json.new');
  mkdirSync(inTheWay);
  await expect(settings.write('count', 1)).rejects.toThrow();
  rmdirSync(inTheWay);
  await settings.write('name', 'a');
  // The count comes back although its own write was rejected: settings keep the change in memory,
  // and the write of the name stores the whole map.
  expect(Object.fromEntries(await new FileSettings(folder).load())).toEqual({ count: 1, name: 'a' });
});

// The first content breaks JSON.parse; the second parses but breaks Object.entries.
test.each([
  ['a torn file', '{"count": 4'],
  ['another kind of content', 'null'],
])('starts without settings after %s, and keeps the file aside', async (_, content) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'settings.json'), content);
  const settings = new FileSettings(folder);
  expect(await settings.load()).toEqual(new Map());
  expect(warn).toHaveBeenCalledOnce();
  await settings.write('count', 1);
  // The damaged text must outlive the write that creates a new settings.json.
  expect(readFileSync(join(folder, 'settings.json.damaged'), 'utf8')).toBe(content);
  expect(await new FileSettings(folder).load()).toEqual(new Map([['count', 1]]));
});

test('secrets can be read again, but not from their file alone', async () => {
  const folder = temporaryFolder();
  const secrets = new FileSecrets(folder);
  await secrets.write('session', 'the-token');
  await secrets.write('gone', 'x');
  await secrets.write('gone', null);

  const again = new FileSecrets(folder);
  expect([again.has('session'), again.has('gone'), await again.read('session')]).toEqual([
    true,
    false,
    'the-token',
  ]);
  const bytes = readFileSync(join(folder, 'secrets'));
  // Names are encrypted along with the values, so neither may show up as plain bytes.
  expect(bytes.includes('session') || bytes.includes('the-token')).toBe(false);
  expect(statSync(join(folder, 'secrets.key')).mode & 0o777).toBe(0o600);
  expect(statSync(join(folder, 'secrets')).mode & 0o777).toBe(0o600);
});

test('a secret whose change could not be stored stays as it was, also without a restart', async () => {
  const folder = temporaryFolder();
  const secrets = new FileSecrets(folder);
  await secrets.write('session', 'first');
  const inTheWay = join(folder, 'secrets.new');
  mkdirSync(inTheWay);
  // All three start before the first has failed: a replacement, a removal and an addition must
  // each be undone.
  const failed = await Promise.allSettled([
    secrets.write('session', 'second'),
    secrets.write('session', null),
    secrets.write('password', 'x'),
  ]);
  expect(failed.map(({ status }) => status)).toEqual(['rejected', 'rejected', 'rejected']);
  expect([await secrets.read('session'), secrets.has('password')]).toEqual(['first', false]);

  rmdirSync(inTheWay);
  await secrets.write('password', 'y');
  // Secrets differ here from settings: the rejected changes must not ride along with the next
  // write.
  expect(await new FileSecrets(folder).read('session')).toBe('first');
});

test('a change made while an earlier one fails stays', async () => {
  let later: Promise<void> | undefined;
  const file = new MapFile<number>(
    join(temporaryFolder(), 'map'),
    {
      read: () => new Map(),
      // On the first call a second set is queued while the first is being stored, and then the
      // first fails. The next call finds later filled and succeeds.
      write(entries) {
        if (later) return JSON.stringify([...entries]);
        later = file.set('count', 2);
        throw new Error('the disk is full');
      },
    },
    true,
  );
  await expect(file.set('count', 1)).rejects.toThrow('full');
  await later;
  // Taking back the 1 must not also remove the 2 that was set meanwhile.
  expect(file.entries.get('count')).toBe(2);
});

test('ignores a secrets file that was changed', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const folder = temporaryFolder();
  await new FileSecrets(folder).write('session', 'the-token');
  const bytes = readFileSync(join(folder, 'secrets'));
  // The last byte belongs to the cipher text, and one flipped bit makes the tag check fail.
  bytes[bytes.length - 1]! ^= 1;
  writeFileSync(join(folder, 'secrets'), bytes);
  expect(new FileSecrets(folder).names).toEqual([]);
});

test('writes, finds, lists and removes files', async () => {
  const files = new FolderFiles(temporaryFolder());
  await files.write('documents', 'clips/一.mp4', new Uint8Array([1, 2, 3]));
  await files.write('documents', 'clips/b', new Blob(['four', 'teen']));
  expect(await files.list('documents')).toEqual(['clips']);
  expect(await files.list('documents', 'clips')).toEqual(['b', '一.mp4']);
  expect(await files.size('documents', 'clips/一.mp4')).toBe(3);
  expect(Buffer.from((await files.read('documents', 'clips/b'))!).toString()).toBe('fourteen');

  // Removing a folder takes its files along, and listing it afterwards gives an empty list instead
  // of an error.
  await files.remove('documents', 'clips');
  expect(await files.list('documents', 'clips')).toEqual([]);
  expect([await files.size('documents', 'clips/b'), await files.read('documents', 'clips/b')]).toEqual([
    null,
    null,
  ]);
});

test('a write that fails half-way leaves the file as it was', async () => {
  const files = new FolderFiles(temporaryFolder());
  await files.write('cache', 'a', new Uint8Array([1]));
  // Yields two bytes before it throws, so a partly written file would have size 2 instead of 1.
  async function* broken() {
    yield new Uint8Array([2, 2]);
    throw new Error('the page has gone');
  }
  await expect(files.write('cache', 'a', broken())).rejects.toThrow('the page has gone');
  expect(await files.size('cache', 'a')).toBe(1);
});

test('files in the cache go once nobody has used them for 60 days, but not while somebody begins to', async () => {
  const root = temporaryFolder();
  const files = new FolderFiles(root);
  const write = async (folder: 'cache' | 'documents', path: string, days: number) => {
    await files.write(folder, path, new Uint8Array([1]));
    // Dates the file back instead of faking the clock; 61 and 59 days lie on either side of the
    // limit.
    const time = new Date(Date.now() - days * 24 * 3_600_000);
    utimesSync(join(root, folder, path), time, time);
  };
  for (const name of ['unused', 'read', 'asked for']) await write('cache', `movies/${name}`, 61);
  await write('cache', 'movies/recent', 59);
  await write('documents', 'old', 61);
  // Removal starts first, so read and size must save their files while it is already under way.
  await Promise.all([
    files.removeUnused(),
    files.read('cache', 'movies/read'),
    files.size('cache', 'movies/asked for'), // before the page shows it by its address
  ]);
  expect(await files.list('cache', 'movies')).toEqual(['asked for', 'read', 'recent']);
  expect(await files.list('documents')).toEqual(['old']);
});

test.each([
  '',
  '.',
  '..',
  '../settings.json',
  'a/../../b',
  '/etc/passwd',
  'a//b',
  'a/b/c/d/e',
  'a\\b',
  'C:a',
  'a\0b',
])('refuses %j as a path', async (path) => {
  const files = new FolderFiles(temporaryFolder());
  await expect(files.write('cache', path, new Uint8Array())).rejects.toThrow(/not a file/);
  // The method write reports the refusal through its promise, while locate throws at once.
  expect(() => files.locate('cache', path)).toThrow(/not a file/);
});
