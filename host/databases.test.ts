/*
 * Exercises SqliteDatabases on real files in temporary folders. Some tests prepare a file with
 * better-sqlite3 directly or damage its bytes, then look at what opening and querying make of it.
 * Others start calls without awaiting them, to check how users share a file and how statements
 * queue behind transactions. The shared schema leaves traces in the column names, which show
 * whether a table was created, upgraded or left alone.
 */
import { readdirSync, readFileSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import SqliteDatabase from 'better-sqlite3';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { DatabaseSchema, SqlValue } from '#platform/platform.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { SqliteDatabases } from './databases.ts';

/**
 * Another call with the same folder gives a separate instance with no shared state, as after a
 * restart of the host. Releasing twice does no harm, because the first release empties the list of
 * files.
 */
function openDatabases(folder = temporaryFolder()) {
  const databases = new SqliteDatabases(folder);
  onTestFinished(() => databases.release());
  return databases;
}

/**
 * Only create adds the column extra, and upgrade names its column after the version it was given:
 * a file of version 1 gets from_1.
 */
const notes: DatabaseSchema = {
  version: 3,
  create: (executor) => executor.execute('create table note (id integer primary key, text text, extra)'),
  upgrade: (executor, from) => executor.execute(`alter table note add column from_${from}`),
};

/**
 * Makes a file as an earlier run would have left it. Version 0 gets no table, so that it counts as
 * new.
 */
function fileOf(version: number): string {
  const folder = temporaryFolder();
  const file = new SqliteDatabase(join(folder, 'notes'));
  if (version > 0) file.exec('create table note (id integer primary key, text text)');
  file.pragma(`user_version = ${version}`);
  file.close();
  return folder;
}

test.each([
  ['an empty file is created', 0, ['id', 'text', 'extra']],
  ['an older one is upgraded from its version', 1, ['id', 'text', 'from_1']],
  ['one of the same version is left alone', 3, ['id', 'text']],
])('%s', async (_, version, columns) => {
  const connection = await openDatabases(fileOf(version)).open('notes', notes);
  const found = await connection.query('select name from pragma_table_info(?)', ['note']);
  expect(found.map(({ name }) => name)).toEqual(columns);
  // Whatever the path taken, the file ends up with the version of the schema.
  expect(await connection.query('pragma user_version')).toEqual([{ user_version: 3 }]);
});

test('refuses a file of a newer version and leaves it unchanged', async () => {
  const folder = fileOf(4);
  const before = readFileSync(join(folder, 'notes'));
  await expect(openDatabases(folder).open('notes', notes)).rejects.toThrow('(4) was made by a newer version');
  expect(readFileSync(join(folder, 'notes'))).toEqual(before);
  // The version is checked before the file is switched to the write-ahead log, so no other file
  // appears beside it.
  expect(readdirSync(folder)).toEqual(['notes']);
});

// The third kind keeps the first 4096 bytes and with them the file header. The version can still
// be read, and the damage shows only when a query reaches the rows.
test.each<[string, (file: string) => void]>([
  ['overwritten', (file) => writeFileSync(file, 'no database any more'.repeat(1000))],
  ['cut in half', (file) => truncateSync(file, readFileSync(file).length / 2)],
  ['with zeros inside', (file) => writeFileSync(file, readFileSync(file).fill(0, 4096))],
])('sets a damaged file aside and creates a new one: %s', async (_, damage) => {
  const folder = temporaryFolder();
  const file = join(folder, 'notes');
  const first = openDatabases(folder);
  const add = 'insert into note (text) values (?)';
  const filled = await first.open('notes', notes);
  // 500 rows of 200 characters make 100,000 characters, enough to spread over many database pages.
  await filled.changeAll(Array(500).fill({ statement: add, values: ['long'.repeat(50)] }));
  // Closing moves the content of the write-ahead log into the main file, so the damage hits the
  // data itself.
  await first.release();
  damage(file);
  const damaged = readFileSync(file);

  const replaced = vi.fn();
  const connection = await openDatabases(folder).open('notes', { ...notes, replaced });
  // The condition makes the query read the text of the rows.
  const count = () => connection.query("select count(*) as count from note where text <> ''");
  // Two queries meet the damage together, yet the file may be replaced only once. Both must get
  // their answer from the new file.
  expect(await Promise.all([count(), count()])).toEqual([[{ count: 0 }], [{ count: 0 }]]);
  await connection.change(add, ['new']);
  expect(await count()).toEqual([{ count: 1 }]);
  expect(replaced).toHaveBeenCalledOnce();
  expect(readFileSync(`${file}.damaged`).equals(damaged)).toBe(true);
});

test('tries again to replace a damaged file when that has failed', async () => {
  const folder = fileOf(3);
  // The file already has version 3, so opening it does not call create. The one prepared failure
  // is thus left for the replacement.
  const create = vi.fn(notes.create).mockRejectedValueOnce(new Error('the disk is full'));
  const replaced = vi.fn();
  const connection = await openDatabases(folder).open('notes', { ...notes, create, replaced });
  const file = join(folder, 'notes');
  // The first 100 bytes are the SQLite header. All that follows becomes zero.
  writeFileSync(file, readFileSync(file).fill(0, 100));
  const read = () => connection.query('select * from note');
  await expect(read()).rejects.toThrow('the disk is full');
  expect(await Promise.all([read(), read()])).toEqual([[], []]);
  // Create ran for the failed attempt and for the retry that both reads share. Only the successful
  // one is reported to replaced.
  expect([create.mock.calls.length, replaced.mock.calls.length]).toEqual([2, 1]);
});

test('a failed upgrade changes nothing, and the next opening tries again', async () => {
  const databases = openDatabases(fileOf(2));
  const failing: DatabaseSchema = {
    ...notes,
    async upgrade(executor) {
      // This column must vanish with the rollback, since SQLite undoes schema changes like any
      // others.
      await executor.execute('alter table note add column half');
      throw new Error('no more space');
    },
  };
  await expect(databases.open('notes', failing)).rejects.toThrow('no more space');
  // The same instance can open the file again, because a failed opening does not stay in its map.
  const connection = await databases.open('notes', notes);
  const columns = await connection.query("select name from pragma_table_info('note')");
  expect(columns.map(({ name }) => name)).toEqual(['id', 'text', 'from_2']);
});

test('openers share a connection, which closes with the last of them', async () => {
  const folder = temporaryFolder();
  const databases = openDatabases(folder);
  // The second call arrives while the first is still opening the file and must join it.
  const [first, second] = await Promise.all([databases.open('notes', notes), databases.open('notes', notes)]);
  await first.close();
  // A repeated close must not count as the departure of the second user, who still needs the file.
  await first.close();
  await expect(first.query('select 1')).rejects.toThrow('closed');
  await second.change('insert into note (text) values (?)', ['still here']);
  expect(readdirSync(folder)).toContain('notes-wal');
  await second.close();
  // SQLite removes the log when the last connection closes, which shows that the file was really
  // closed.
  expect(readdirSync(folder)).toEqual(['notes']);
});

test('statements wait for a running transaction, which keeps all its changes or none', async () => {
  const connection = await openDatabases().open('notes', notes);
  const seen: unknown[] = [];
  const count = async () =>
    seen.push((await connection.query('select count(*) as count from note'))[0]?.count);
  const add = 'insert into note (text) values (?)';

  const failed = connection.transaction(async (executor) => {
    await executor.change(add, ['a']);
    // The pause leaves the transaction open while other calls arrive. Without it they might never
    // have to wait.
    await new Promise((resolve) => setTimeout(resolve, 5));
    throw new Error('changed my mind');
  });
  const duringFailed = count();
  const kept = connection.transaction(async (executor) => {
    await executor.change(add, ['b']);
    await new Promise((resolve) => setTimeout(resolve, 5));
    await executor.change(add, ['c']);
    return executor;
  });
  const duringKept = count();

  await expect(failed).rejects.toThrow('changed my mind');
  const executor = await kept;
  await Promise.all([duringFailed, duringKept]);
  // The first count runs after the rollback and sees 0, the second after the commit and sees 2. A
  // 1 would mean that it saw half a transaction.
  expect(seen).toEqual([0, 2]);
  // The executor was carried out of its transaction and must not write outside it.
  await expect(executor.change(add, ['too late'])).rejects.toThrow('has ended');
});

test('changes made together are all kept or none', async () => {
  const connection = await openDatabases().open('notes', notes);
  const add = (id: number) => ({ statement: 'insert into note (id) values (?)', values: [id] });
  expect(await connection.changeAll([add(5), add(6)])).toEqual([
    { changedRows: 1, lastRowId: 5 },
    { changedRows: 1, lastRowId: 6 },
  ]);
  // Row 7 goes in first and is taken back when 5 turns out to be a duplicate.
  await expect(connection.changeAll([add(7), add(5)])).rejects.toThrow('UNIQUE');
  expect(await connection.query('select id from note')).toEqual([{ id: 5 }, { id: 6 }]);
});

// The column text turns numbers into text, while extra has no declared type and keeps each value
// as it was bound.
test.each<[string, SqlValue, SqlValue, string]>([
  ['a whole number in a text column', 5, '5', 'text'],
  ['the largest exact number', Number.MAX_SAFE_INTEGER, String(Number.MAX_SAFE_INTEGER), 'text'],
  ['a text with a quote', "it's", "it's", 'text'],
  ['nothing', null, null, 'text'],
  ['a whole number', 7, 7, 'extra'],
  ['a real number', 0.5, 0.5, 'extra'],
  ['bytes', new Uint8Array([0, 255]), Buffer.from([0, 255]), 'extra'],
])('stores %s', async (_, value, expected, column) => {
  const connection = await openDatabases().open('notes', notes);
  await connection.change(`insert into note (${column}) values (?)`, [value]);
  expect(await connection.query(`select ${column} as value from note`)).toEqual([{ value: expected }]);
});

test('refuses numbers that would be rounded, when writing and when reading', async () => {
  const connection = await openDatabases().open('notes', notes);
  // 2 ** 53 is one more than the largest safe integer. The 9007199254740993 below has no exact
  // double and would arrive as 9007199254740992.
  await expect(connection.query('select ?', [2 ** 53])).rejects.toThrow('too large');
  await expect(connection.query('select 9007199254740993 as id')).rejects.toThrow(
    'id: a whole number too large',
  );
});

// Joined to the folder, these names would lead outside it, into a subfolder or to the folder
// itself.
test.each(['../notes', 'a/b', '', '..'])('refuses %j as a file name', async (name) => {
  await expect(openDatabases().open(name, notes)).rejects.toThrow('not a file name');
});
