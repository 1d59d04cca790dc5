/*
 * Gives the page SQL databases that the host opens and runs. `open` counts the users of each name
 * and waits for a shared opening, during which the host may call `buildSchema` to run the schema's
 * code in a transaction. Statements outside a transaction await the same opening first, so the
 * next one after a lost connection opens the database again.
 */
import { AsyncCache } from '#core/async_cache.ts';
import type { HostConnection } from './host_connection.ts';
import type { PageFunctions, SqlTarget } from './host_protocol.ts';
import {
  type DatabaseConnection,
  type DatabaseSchema,
  type Databases,
  PlatformError,
  type SqlExecutor,
} from './platform.ts';
import { packChanges, unpackResult } from './sql_changes.ts';

/** Databases that the host keeps. A database reopens by itself after the host was away. */
export class PageDatabases implements Databases {
  private readonly schemas = new Map<string, DatabaseSchema>();
  private readonly users = new Map<string, number>();
  private readonly opened: AsyncCache<string, void>;
  private readonly failures = new Map<string, unknown>();

  constructor(private readonly connection: HostConnection) {
    this.opened = new AsyncCache((name) => this.openFile(name));
    // The host closes the databases when the connection breaks, so finished openings no longer
    // count. Schemas and user counts stay, because reopening needs them.
    connection.lost.listen(() => this.opened.clear());
  }

  readonly buildSchema: PageFunctions['buildSchema'] = async (name, transaction, fromVersion) => {
    const schema = this.schemas.get(name);
    if (!schema) throw new PlatformError(`${name}: not being opened`);
    // These statements go straight to the given transaction. Through `opened` they would wait for
    // the very opening that they are part of.
    const executor = this.executorOn(async () => transaction);
    try {
      if (fromVersion === 0) await schema.create(executor);
      else await schema.upgrade(executor, fromVersion);
    } catch (error) {
      this.failures.set(name, error);
      throw error;
    }
  };

  readonly replaced: PageFunctions['databaseReplaced'] = (name) => this.schemas.get(name)?.replaced?.();

  async open(name: string, schema: DatabaseSchema): Promise<DatabaseConnection> {
    // The first user's schema holds until the last has left: a second `open` raises the count from
    // 1 to 2 and its own schema is ignored.
    if (!this.users.get(name)) this.schemas.set(name, schema);
    this.users.set(name, (this.users.get(name) ?? 0) + 1);
    try {
      await this.opened.get(name);
    } catch (error) {
      // The user was counted before the wait, so a failed opening has to take it back.
      this.leave(name);
      throw error;
    }
    return this.connect(name);
  }

  private connect(name: string): DatabaseConnection {
    let closed = false;
    const target = async () => {
      // Checked before `opened`, so that a statement on a closed connection cannot reopen the
      // database.
      if (closed) throw new PlatformError('the database connection is closed');
      await this.opened.get(name);
      return name;
    };
    return {
      ...this.executorOn(target),
      transaction: async (action, { exclusive = false } = {}) => {
        const transaction = await this.connection.call('beginTransaction', await target(), exclusive);
        try {
          // Statements in here carry the transaction's number instead of the name, so they neither
          // check `closed` nor reopen anything.
          const result = await action(this.executorOn(async () => transaction));
          // If the commit fails, the catch below asks for a rollback and passes on the commit's
          // error.
          await this.connection.call('endTransaction', transaction, true);
          return result;
        } catch (error) {
          await this.connection.call('endTransaction', transaction, false).catch(() => {}); // the host may have ended it already
          throw error;
        }
      },
      close: async () => {
        if (closed) return;
        // Set before any waiting, so that a second `close` cannot count the same user twice.
        closed = true;
        if (!this.leave(name)) return;
        await this.connection.call('closeDatabase', name).catch(() => {}); // a host that is away has closed it
      },
    };
  }

  private executorOn(target: () => Promise<SqlTarget>): SqlExecutor {
    const { connection } = this;
    const changeAll: SqlExecutor['changeAll'] = async (changes) =>
      (await connection.call('changeAll', await target(), packChanges(changes))).map(unpackResult);
    return {
      execute: async (statement) => connection.call('execute', await target(), statement),
      query: async (statement, values = []) => connection.call('query', await target(), statement, values),
      change: async (statement, values) => (await changeAll([{ statement, values }]))[0]!,
      changeAll,
    };
  }

  private async openFile(name: string): Promise<void> {
    const schema = this.schemas.get(name);
    if (!schema) throw new PlatformError(`${name}: not open`);
    // An error kept from an earlier attempt would otherwise be reported as the cause of this one.
    this.failures.delete(name);
    try {
      await this.connection.call('openDatabase', name, schema.version);
    } catch (error) {
      throw this.failures.get(name) ?? error; // the schema's own error says more than the host's
    }
  }

  /** Counts one user less; returns true when it was the last. */
  private leave(name: string): boolean {
    const left = (this.users.get(name) ?? 0) - 1;
    this.users.set(name, left);
    if (left > 0) return false;
    this.opened.forget(name);
    return true;
  }
}
