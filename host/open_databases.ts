/*
 * Lets a page run transactions over separate calls, although the database expects one action that
 * runs from start to end. begin starts such an action, holds it on an unsettled promise and
 * returns a number; executor finds the running transaction by that number, and end settles the
 * promise. Schema building uses the same numbers through lend. release ends what is left, and the
 * released flag catches openings and transactions that get going only afterwards.
 */
import type { PageFunctions, SqlTarget } from '#platform/host_protocol.ts';
import {
  type DatabaseConnection,
  type Databases,
  PlatformError,
  type SqlExecutor,
} from '#platform/platform.ts';

type BuildSchema = PageFunctions['buildSchema'];

interface Transaction {
  readonly executor: SqlExecutor;
  /** Ends the transaction's action, with an error or without; resolves after the commit or rollback. */
  end(failure?: Error): Promise<void>;
}

/** The databases and transactions that one page has open. A transaction stays open until the page ends it. */
export class OpenDatabases {
  private readonly connections = new Map<string, Promise<DatabaseConnection>>();
  private readonly transactions = new Map<number, Transaction>();
  private lastTransaction = 0;
  private released = false;

  constructor(
    private readonly databases: Databases,
    private readonly buildSchema: BuildSchema,
    private readonly onReplaced: (name: string) => void,
  ) {}

  async open(name: string, version: number): Promise<void> {
    const build = (executor: SqlExecutor, fromVersion: number) =>
      this.lend(executor, (transaction) => this.buildSchema(name, transaction, fromVersion));
    const opening = this.databases.open(name, {
      version,
      create: (executor) => build(executor, 0),
      upgrade: build,
      replaced: () => this.onReplaced(name),
    });
    // Stored while still a promise, so that statements sent during the opening wait for it instead
    // of failing.
    this.connections.set(name, opening);
    try {
      const connection = await opening;
      // When release comes during the opening, nobody is left to close the connection later.
      if (this.released) await connection.close();
    } catch (error) {
      // Otherwise later statements would get this old error instead of "not open".
      this.connections.delete(name);
      throw error;
    }
  }

  async close(name: string): Promise<void> {
    const connection = this.connections.get(name);
    this.connections.delete(name);
    await (await connection)?.close();
  }

  async executor(on: SqlTarget): Promise<SqlExecutor> {
    const executor =
      typeof on === 'string' ? await this.connections.get(on) : this.transactions.get(on)?.executor;
    if (!executor) throw new PlatformError(`${on}: not open`);
    return executor;
  }

  async begin(name: string, exclusive: boolean): Promise<number> {
    const connection = await this.connections.get(name);
    if (!connection) throw new PlatformError(`${name}: not open`);
    // Two promises are at work: the outer one gives the page its number once the action starts,
    // the inner one keeps the action running until end is called.
    return new Promise((begun, failed) => {
      const done = connection.transaction(
        (executor) =>
          new Promise<void>((commit, rollBack) => {
            const end = (failure?: Error) => {
              if (failure) rollBack(failure);
              else commit();
              return done;
            };
            if (this.released) rollBack(pageClosed());
            else begun(this.keep({ executor, end }));
          }),
        { exclusive },
      );
      // Reports a transaction that fails before it starts. Once begun has been called, this
      // changes nothing, and end passes on the failure.
      done.catch(failed);
    });
  }

  async end(id: number, commit: boolean): Promise<void> {
    const transaction = this.transactions.get(id);
    if (!transaction) throw new PlatformError('the transaction has ended');
    // Removed before waiting, so that a second end or a late statement is refused.
    this.transactions.delete(id);
    // A failed commit reaches the page. A rollback rejects with the very error given here, which
    // is no news.
    if (commit) await transaction.end();
    else await transaction.end(new PlatformError('rolled back')).catch(() => {});
  }

  release(): void {
    this.released = true;
    for (const { end } of this.transactions.values()) end(pageClosed()).catch(() => {});
    this.transactions.clear();
    for (const connection of this.connections.values()) {
      connection.then((one) => one.close()).catch(() => {});
    }
    this.connections.clear();
  }

  private async lend(executor: SqlExecutor, use: (transaction: number) => Promise<void>): Promise<void> {
    // The end does nothing, because whoever called create or upgrade finishes this transaction.
    const id = this.keep({ executor, end: async () => {} });
    try {
      await use(id);
    } finally {
      this.transactions.delete(id);
    }
  }

  private keep(transaction: Transaction): number {
    this.lastTransaction++;
    this.transactions.set(this.lastTransaction, transaction);
    return this.lastTransaction;
  }
}

function pageClosed(): PlatformError {
  return new PlatformError('the page has gone');
}
