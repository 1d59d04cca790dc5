import type { DatabaseConnection, DatabaseSchema, Databases } from '#platform/platform.ts';

const FILE = 'log_records.db';

/** When the service is unreachable for long, the oldest records are dropped. */
const MAX_RECORDS = 10_000;

const schema: DatabaseSchema = {
  version: 1,
  create: (executor) =>
    executor.execute('create table records (number integer primary key autoincrement, json text not null)'),
  upgrade: async () => {},
};

export interface Batch {
  /** The number of the batch's last record. */
  readonly last: number;
  readonly records: readonly string[];
}

/** Records on their way to the log service, stored on the device until it has received them. */
export class LogQueue {
  private connection: Promise<DatabaseConnection> | undefined;

  constructor(private readonly databases: Databases) {}

  async add(records: readonly string[]): Promise<void> {
    const connection = await this.open();
    await connection.changeAll([
      ...records.map((json) => ({ statement: 'insert into records (json) values (?)', values: [json] })),
      {
        statement: 'delete from records where number <= (select max(number) from records) - ?',
        values: [MAX_RECORDS],
      },
    ]);
  }

  /** The oldest records; null when there are none. */
  async next(size: number): Promise<Batch | null> {
    const connection = await this.open();
    const rows = await connection.query('select number, json from records order by number limit ?', [size]);
    const last = rows.at(-1);
    return last ? { last: Number(last['number']), records: rows.map((row) => String(row['json'])) } : null;
  }

  async remove({ last }: Batch): Promise<void> {
    const connection = await this.open();
    await connection.change('delete from records where number <= ?', [last]);
  }

  release(): void {
    this.connection?.then((connection) => connection.close()).catch(() => {});
  }

  private open(): Promise<DatabaseConnection> {
    this.connection ??= this.databases.open(FILE, schema).catch((error) => {
      this.connection = undefined;
      throw error;
    });
    return this.connection;
  }
}
