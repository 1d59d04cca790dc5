import { join } from 'node:path';
import SqliteDatabase, { type Database, type Statement } from 'better-sqlite3';
import { LruMap } from '#core/lru_map.ts';
import {
  type DatabaseConnection,
  type DatabaseSchema,
  type Databases,
  PlatformError,
  type SqlChange,
  type SqlExecutor,
  type SqlRow,
  type SqlValue,
} from '#platform/platform.ts';
import { checkFileName } from './files.ts';
import { makePrivateFolder } from './private_files.ts';

const KEPT_STATEMENTS = 200;

/** An open file, or one that is being opened, with the number of those who use it. */
interface OpenFile {
  readonly file: Promise<SqliteFile>;
  readonly version: number;
  users: number;
}

/** The SQLite files of one folder. */
export class SqliteDatabases implements Databases {
  private readonly files = new Map<string, OpenFile>();

  constructor(private readonly folder: string) {
    makePrivateFolder(folder);
  }

  async open(name: string, schema: DatabaseSchema): Promise<DatabaseConnection> {
    let entry = this.files.get(name);
    if (!entry) {
      const path = join(this.folder, checkFileName(name));
      entry = { file: openFile(path, schema), version: schema.version, users: 0 };
      this.files.set(name, entry);
    }
    if (entry.version !== schema.version) {
      throw new PlatformError(`${name} is open in version ${entry.version}, not ${schema.version}`);
    }
    entry.users++;
    try {
      return new SharedConnection(await entry.file, () => this.leave(name, entry));
    } catch (error) {
      if (this.files.get(name) === entry) this.files.delete(name);
      throw error;
    }
  }

  async release(): Promise<void> {
    const files = [...this.files.values()].map(({ file }) => file);
    this.files.clear();
    await Promise.allSettled(files.map(async (file) => (await file).close()));
  }

  private async leave(name: string, entry: OpenFile): Promise<void> {
    entry.users--;
    if (entry.users > 0 || this.files.get(name) !== entry) return;
    this.files.delete(name);
    const file = await entry.file;
    await file.run(() => file.close());
  }
}

/** Creates or upgrades the schema together with the file's version, or leaves the file as it was. */
async function openFile(path: string, schema: DatabaseSchema): Promise<SqliteFile> {
  const database = new SqliteDatabase(path);
  const readVersion = () => database.pragma('user_version', { simple: true }) as number;
  const file = new SqliteFile(database);
  try {
    if (readVersion() > schema.version) {
      throw new PlatformError(`${path} was made by a newer version (${readVersion()})`);
    }
    // Survives a killed process: what is committed has been handed to the system.
    database.pragma('journal_mode = wal');
    database.pragma('synchronous = normal');
    database.pragma('secure_delete = on'); // what is deleted cannot be read in the file either
    if (readVersion() < schema.version) {
      await file.transaction(
        async (executor) => {
          const version = readVersion();
          if (version === 0) await schema.create(executor);
          else await schema.upgrade(executor, version);
          database.pragma(`user_version = ${schema.version}`);
        },
        { exclusive: true },
      );
    }
    return file;
  } catch (error) {
    file.close();
    throw error;
  }
}

class SqliteFile {
  private readonly statements = new LruMap<string, Statement<SqlValue[], SqlRow>>(KEPT_STATEMENTS);
  private latest: Statement<SqlValue[], SqlRow> | undefined;
  private running: Promise<void> | undefined;

  constructor(private readonly database: Database) {}

  /** Runs the step when no transaction is under way, in the order of asking. */
  async run<T>(step: () => T): Promise<T> {
    while (this.running) await this.running;
    return step();
  }

  async transaction<T>(
    action: (executor: SqlExecutor) => Promise<T>,
    { exclusive = false }: { exclusive?: boolean } = {},
  ): Promise<T> {
    let next = () => {};
    await this.run(() => {
      this.database.exec(exclusive ? 'begin exclusive' : 'begin immediate');
      this.running = new Promise((resolve) => {
        next = resolve;
      });
    });
    let ended = false;
    const inside = async <R>(step: () => R): Promise<R> => {
      if (ended) throw new PlatformError('the transaction has ended');
      return step();
    };
    try {
      const result = await action(executorOf(this, inside));
      ended = true;
      this.database.exec('commit');
      return result;
    } catch (error) {
      ended = true;
      if (this.database.inTransaction) this.database.exec('rollback');
      throw error;
    } finally {
      this.running = undefined;
      next();
    }
  }

  execute(statement: string): void {
    this.database.exec(statement);
  }

  query(statement: string, values: readonly SqlValue[] = []): SqlRow[] {
    const rows = this.prepare(statement).all(...values.map(toBound));
    for (const row of rows) {
      for (const name in row) checkNumber(row[name], name);
    }
    return rows;
  }

  change(statement: string, values: readonly SqlValue[] = []): SqlChange {
    const { changes, lastInsertRowid } = this.prepare(statement).run(...values.map(toBound));
    return { changedRows: changes, lastRowId: Number(lastInsertRowid) };
  }

  /** All or nothing, also inside a transaction. */
  atomically<T>(action: () => T): T {
    return this.database.transaction(action)();
  }

  close(): void {
    this.database.close();
  }

  private prepare(text: string): Statement<SqlValue[], SqlRow> {
    if (text === this.latest?.source) return this.latest; // many rows in a row
    const statement = this.statements.get(text) ?? this.database.prepare<SqlValue[], SqlRow>(text);
    this.statements.set(text, statement);
    this.latest = statement;
    return statement;
  }
}

/** Runs a step when its turn has come. */
type Run = <T>(step: () => T) => Promise<T>;

function executorOf(file: SqliteFile, runInTurn: Run): SqlExecutor {
  const run: Run = (step) => runInTurn(() => explained(step));
  return {
    execute: (statement) => run(() => file.execute(statement)),
    query: (statement, values) => run(() => file.query(statement, values)),
    change: (statement, values) => run(() => file.change(statement, values)),
    changeAll: (changes) =>
      run(() =>
        file.atomically(() => changes.map(({ statement, values }) => file.change(statement, values))),
      ),
  };
}

function explained<T>(step: () => T): T {
  try {
    return step();
  } catch (cause) {
    throw new PlatformError((cause as Error).message, { cause });
  }
}

/** One opener's view of a file that others may have open too. */
class SharedConnection implements DatabaseConnection {
  readonly execute: DatabaseConnection['execute'];
  readonly query: DatabaseConnection['query'];
  readonly change: DatabaseConnection['change'];
  readonly changeAll: DatabaseConnection['changeAll'];
  private closed = false;

  constructor(
    private readonly file: SqliteFile,
    private readonly leave: () => Promise<void>,
  ) {
    const executor = executorOf(file, async (step) => {
      this.checkOpen();
      return file.run(step);
    });
    this.execute = executor.execute;
    this.query = executor.query;
    this.change = executor.change;
    this.changeAll = executor.changeAll;
  }

  async transaction<T>(
    action: (executor: SqlExecutor) => Promise<T>,
    options?: { exclusive?: boolean },
  ): Promise<T> {
    this.checkOpen();
    return this.file.transaction(action, options);
  }

  async close(): Promise<void> {
    if (this.closed) return;
    this.closed = true;
    await this.leave();
  }

  private checkOpen(): void {
    if (this.closed) throw new PlatformError('the database connection is closed');
  }
}

/** A number would be stored as a real one: '5.0' in a text column. */
function toBound(value: SqlValue): SqlValue {
  if (!Number.isInteger(value)) return value;
  checkNumber(value, 'a bound value');
  return BigInt(value as number) as unknown as number;
}

function checkNumber(value: SqlValue | undefined, name: string): void {
  if (Number.isInteger(value) && !Number.isSafeInteger(value)) {
    throw new PlatformError(`${name}: a whole number too large to be kept exactly`);
  }
}
