/*
 * Opens SQLite files in one folder and lets all users of a name share a single open file.
 * SqliteDatabases.open starts the file, brings its schema up to date and hands out a
 * SharedConnection. Each statement goes from there through an executor to SqliteFile, where it
 * waits for a running transaction and then runs synchronously. A file found damaged is renamed and
 * replaced, and the promise in its OpenFile entry is exchanged. Connections therefore ask the
 * entry for the file at every call and never keep it.
 */
import { existsSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import SqliteDatabase, { type Database, type Statement } from 'better-sqlite3';
import { LruMap } from '#core/lru_map.ts';
import {
  type DatabaseConnection,
  type DatabaseSchema,
  type Databases,
  NEWER_FILE,
  PlatformError,
  type SqlChange,
  type SqlExecutor,
  type SqlRow,
  type SqlValue,
} from '#platform/platform.ts';
import { checkFileName } from './files.ts';
import { makePrivateFolder } from './private_files.ts';

const MAX_STATEMENTS = 200;

/** A file that is open or being opened, with its number of users. */
interface OpenFile {
  readonly path: string;
  /**
   * Set by the first opener. Later ones must ask for the same version.
   */
  readonly version: number;
  /** Changes when a damaged file is replaced. */
  file: Promise<SqliteFile>;
  /**
   * The file is closed when this falls to zero.
   */
  users: number;
}

/** The SQLite databases in one folder. */
export class SqliteDatabases implements Databases {
  private readonly files = new Map<string, OpenFile>();

  constructor(private readonly folder: string) {
    makePrivateFolder(folder);
  }

  async open(name: string, schema: DatabaseSchema): Promise<DatabaseConnection> {
    let entry = this.files.get(name);
    if (!entry) {
      const path = join(this.folder, checkFileName(name));
      // No await lies between the lookup and the entry in the map, so simultaneous calls for one
      // name cannot open the file twice.
      entry = { path, file: openFile(path, schema), version: schema.version, users: 0 };
      this.files.set(name, entry);
    }
    if (entry.version !== schema.version) {
      throw new PlatformError(`${name} is open in version ${entry.version}, not ${schema.version}`);
    }
    // Counted before waiting, so that another user who leaves meanwhile does not close the file
    // this call is about to get.
    entry.users++;
    try {
      await entry.file;
      return new SharedConnection(entry, schema, () => this.leave(name, entry));
    } catch (error) {
      // Lets the next call try again. The comparison spares a newer entry, which may exist when
      // several waiting callers fail one after the other.
      if (this.files.get(name) === entry) this.files.delete(name);
      throw error;
    }
  }

  async release(): Promise<void> {
    const files = [...this.files.values()].map(({ file }) => file);
    // With the map empty, connections that close later find their entry gone and leave the file
    // alone.
    this.files.clear();
    await Promise.allSettled(files.map(async (file) => (await file).close()));
  }

  private async leave(name: string, entry: OpenFile): Promise<void> {
    entry.users--;
    // After a release or a failed opening, the name may be free or belong to another entry.
    if (entry.users > 0 || this.files.get(name) !== entry) return;
    // Removed before the wait, so that a new opener gets a fresh file and not one about to close.
    this.files.delete(name);
    const file = await entry.file;
    await file.run(() => file.close());
  }
}

/**
 * Calls itself by way of replaceDamaged and createReplacement when the file proves damaged. Other
 * failures, such as a newer version or an error in the schema's own code, leave the file in place.
 */
async function openFile(path: string, schema: DatabaseSchema): Promise<SqliteFile> {
  const file = new SqliteFile(new SqliteDatabase(path));
  try {
    await prepareFile(file, path, schema);
    return file;
  } catch (error) {
    // Closed first, because replaceDamaged renames and removes files at this path.
    file.close();
    if (!file.damaged) throw error;
    return replaceDamaged(path, schema);
  }
}

/** Creates or upgrades the schema and the version of a file in one transaction. */
async function prepareFile(file: SqliteFile, path: string, schema: DatabaseSchema): Promise<void> {
  const readVersion = () => file.pragma('user_version') as number;
  // Comes before the settings below, since switching the journal mode writes to the file.
  if (readVersion() > schema.version) {
    throw new PlatformError(`${path} (${readVersion()}) ${NEWER_FILE}`);
  }
  // Committed changes survive a killed process, because the system already has them.
  file.pragma('journal_mode = wal');
  // In this mode the log is not synced at each commit. A power failure may undo the latest commits
  // but does not corrupt the file.
  file.pragma('synchronous = normal');
  file.pragma('secure_delete = on'); // overwrites deleted content in the file
  if (readVersion() === schema.version) return;
  await file.transaction(
    async (executor) => {
      // Read again under the lock, as another process could have changed it since. SQLite gives a
      // new file version 0.
      const version = readVersion();
      if (version === 0) await schema.create(executor);
      else await schema.upgrade(executor, version);
      // The version is part of the transaction, so a rollback restores it together with the
      // tables.
      file.pragma(`user_version = ${schema.version}`);
    },
    { exclusive: true },
  );
}

/** Keeps the damaged file beside the new one, for inspection. */
async function replaceDamaged(path: string, schema: DatabaseSchema): Promise<SqliteFile> {
  // The log may hold commits that the main file lacks. Renamed this way, notes.damaged and
  // notes.damaged-wal still belong together for SQLite. An earlier damaged copy is overwritten.
  for (const part of ['', '-wal']) {
    if (existsSync(path + part)) renameSync(path + part, `${path}.damaged${part}`);
  }
  // This is only an index of the log, which SQLite rebuilds. An old one must not remain beside the
  // new file.
  rmSync(`${path}-shm`, { force: true });
  console.warn(`${path} is damaged: starting without it`);
  return createReplacement(path, schema);
}

/**
 * Reports the replacement only once the new file is ready. Also serves as the retry after a failed
 * replacement, when the damaged file has already been moved away.
 */
async function createReplacement(path: string, schema: DatabaseSchema): Promise<SqliteFile> {
  const file = await openFile(path, schema);
  schema.replaced?.();
  return file;
}

/**
 * Wraps one better-sqlite3 connection and puts asynchronous callers in order. The methods execute,
 * query and change neither wait nor translate errors, so they belong inside a step given to run or
 * to a transaction's executor.
 */
class SqliteFile {
  /** True once the content could not be read. */
  damaged = false;
  private readonly statements = new LruMap<string, Statement<SqlValue[], SqlRow>>(MAX_STATEMENTS);
  private latest: Statement<SqlValue[], SqlRow> | undefined;
  /**
   * Set while a transaction is open and resolved when it ends, whether by commit or rollback.
   */
  private running: Promise<void> | undefined;

  constructor(private readonly database: Database) {}

  get isOpen(): boolean {
    return this.database.open;
  }

  /** Runs a step when no transaction is open, in the order of the calls. */
  async run<T>(step: () => T): Promise<T> {
    // A loop, because an earlier waiter may have begun the next transaction before this one
    // resumes.
    while (this.running) await this.running;
    return this.attempt(step);
  }

  async transaction<T>(
    action: (executor: SqlExecutor) => Promise<T>,
    { exclusive = false }: { exclusive?: boolean } = {},
  ): Promise<T> {
    let next = () => {};
    // Begins and sets running in one synchronous step, so no other statement can slip in between.
    // If begin fails, running stays unset and blocks nobody.
    await this.run(() => {
      this.database.exec(exclusive ? 'begin exclusive' : 'begin immediate');
      this.running = new Promise((resolve) => {
        next = resolve;
      });
    });
    let ended = false;
    // Goes around run, which would wait for this very transaction and never return.
    const inside: Run = async (step) => {
      if (ended) throw new PlatformError('the transaction has ended');
      return this.attempt(() => step(this));
    };
    try {
      const result = await action(executorOf(inside));
      // Set before the commit, so that an executor kept by the action is refused from here on.
      ended = true;
      this.attempt(() => this.database.exec('commit'));
      return result;
    } catch (error) {
      ended = true;
      // After some errors SQLite has already rolled back by itself, and a second rollback would
      // hide the original error.
      if (this.database.inTransaction) this.database.exec('rollback');
      throw error;
    } finally {
      // Waiters in run check this again when they resume, so it must be unset by then.
      this.running = undefined;
      next();
    }
  }

  /**
   * Goes through attempt by itself, because prepareFile calls it outside run. This is how damage
   * is noticed during opening.
   */
  pragma(text: string): unknown {
    return this.attempt(() => this.database.pragma(text, { simple: true }));
  }

  execute(statement: string): void {
    this.database.exec(statement);
  }

  query(statement: string, values: readonly SqlValue[] = []): SqlRow[] {
    const rows = this.prepare(statement).all(...values.map(toBound));
    // Integers arrive as doubles, possibly rounded already. A rounded one still lies outside the
    // safe range and is refused here.
    for (const row of rows) {
      for (const name in row) checkNumber(row[name], name);
    }
    return rows;
  }

  change(statement: string, values: readonly SqlValue[] = []): SqlChange {
    const { changes, lastInsertRowid } = this.prepare(statement).run(...values.map(toBound));
    // After a statement that inserts nothing, SQLite still gives the id of an earlier insert.
    return { changedRows: changes, lastRowId: Number(lastInsertRowid) };
  }

  /** Runs an action in a transaction, or in a nested one inside a transaction. */
  atomically<T>(action: () => T): T {
    // The action must be synchronous: better-sqlite3 commits as soon as it returns. Inside a
    // transaction it uses a savepoint.
    return this.database.transaction(action)();
  }

  close(): void {
    this.database.close();
  }

  private attempt<T>(step: () => T): T {
    try {
      return step();
    } catch (cause) {
      const { code = '', message } = cause as { code?: string; message: string };
      // Once set, this stays set. The pattern also covers longer codes that begin alike, such as
      // SQLITE_CORRUPT_VTAB.
      this.damaged ||= /^SQLITE_(CORRUPT|NOTADB)/.test(code);
      throw new PlatformError(message, { cause });
    }
  }

  private prepare(text: string): Statement<SqlValue[], SqlRow> {
    if (text === this.latest?.source) return this.latest; // fast path for many rows in a row
    const statement = this.statements.get(text) ?? this.database.prepare<SqlValue[], SqlRow>(text);
    this.statements.set(text, statement);
    this.latest = statement;
    return statement;
  }
}

/** Runs a step on the file as soon as no other transaction is open. */
type Run = <T>(step: (file: SqliteFile) => T) => Promise<T>;

/**
 * Offers the same operations outside and inside a transaction. The given run decides when a step
 * may start and on which file.
 */
function executorOf(run: Run): SqlExecutor {
  return {
    execute: (statement) => run((file) => file.execute(statement)),
    query: (statement, values) => run((file) => file.query(statement, values)),
    change: (statement, values) => run((file) => file.change(statement, values)),
    // All changes form one step, so no other statement comes between them, and a failure undoes
    // those already made.
    changeAll: (changes) =>
      run((file) =>
        file.atomically(() => changes.map(({ statement, values }) => file.change(statement, values))),
      ),
  };
}

/** One user's connection to a file that others may have open too. */
class SharedConnection implements DatabaseConnection {
  readonly execute: DatabaseConnection['execute'];
  readonly query: DatabaseConnection['query'];
  readonly change: DatabaseConnection['change'];
  readonly changeAll: DatabaseConnection['changeAll'];
  private closed = false;

  constructor(
    private readonly entry: OpenFile,
    private readonly schema: DatabaseSchema,
    private readonly leave: () => Promise<void>,
  ) {
    // Repeats the step once on the new file if the old one proves damaged. A second failure goes
    // to the caller.
    const executor = executorOf(async (step) => {
      const file = await this.openFile();
      try {
        return await file.run(() => step(file));
      } catch (error) {
        if (!file.damaged) throw error;
        const next = await this.replace(file);
        return next.run(() => step(next));
      }
    });
    this.execute = executor.execute;
    this.query = executor.query;
    this.change = executor.change;
    this.changeAll = executor.changeAll;
  }

  /**
   * Unlike a single statement, the action is not repeated after damage. The caller gets the error,
   * and the next call finds the new file.
   */
  async transaction<T>(
    action: (executor: SqlExecutor) => Promise<T>,
    options?: { exclusive?: boolean },
  ): Promise<T> {
    const file = await this.openFile();
    try {
      return await file.transaction(action, options);
    } catch (error) {
      if (file.damaged) await this.replace(file);
      throw error;
    }
  }

  async close(): Promise<void> {
    if (this.closed) return;
    // Set before leaving, so that a second call cannot lower the number of users again.
    this.closed = true;
    await this.leave();
  }

  private async openFile(): Promise<SqliteFile> {
    if (this.closed) throw new PlatformError('the database connection is closed');
    const { entry, schema } = this;
    const { file } = entry;
    // The first of several waiting callers starts the retry. The others see that the entry has
    // changed and share the new promise.
    return file.catch(() => {
      // Replacing the damaged file failed earlier: the disk was full, or the page that started it has closed.
      if (entry.file === file) entry.file = createReplacement(entry.path, schema);
      return entry.file;
    });
  }

  /** Replaces the file once, even when several users find the damage. */
  private replace(file: SqliteFile): Promise<SqliteFile> {
    // The first user to find the damage closes the file and exchanges the promise without an await
    // in between. Later ones find it closed and take the same replacement.
    if (file.isOpen) {
      file.close();
      this.entry.file = replaceDamaged(this.entry.path, this.schema);
    }
    return this.entry.file;
  }
}

/** Binds whole numbers as integers. As doubles, a text column would store '5.0'. */
function toBound(value: SqlValue): SqlValue {
  // Lets null, texts, bytes and fractions through unchanged. A 5 becomes 5n, which a text column
  // stores as '5'.
  if (!Number.isInteger(value)) return value;
  checkNumber(value, 'a bound value');
  return BigInt(value as number) as unknown as number;
}

function checkNumber(value: SqlValue | undefined, name: string): void {
  // Applies to real numbers too, if they are whole: 1e300 is refused, 0.5 is not.
  if (Number.isInteger(value) && !Number.isSafeInteger(value)) {
    throw new PlatformError(`${name}: a whole number too large to be kept exactly`);
  }
}
