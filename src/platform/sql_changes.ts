import type { SqlChange, SqlExecutor, SqlValue } from './platform.ts';

type Changes = Parameters<SqlExecutor['changeAll']>[0];

/** Consecutive changes that use the same statement. Values that are the same in all of them are sent once. */
export interface PackedChanges {
  readonly statement: string;
  readonly count: number;
  /** For each bound value, a list with one entry per change, or the one value that all share. */
  readonly columns: readonly (SqlValue | readonly SqlValue[])[];
}

export type PackedResult = readonly [changedRows: number, lastRowId: number];

export function packChanges(changes: Changes): PackedChanges[] {
  const runs: { statement: string; rows: [readonly SqlValue[], ...(readonly SqlValue[])[]] }[] = [];
  for (const { statement, values = [] } of changes) {
    const run = runs.at(-1);
    if (run?.statement === statement && run.rows[0].length === values.length) run.rows.push(values);
    else runs.push({ statement, rows: [values] });
  }
  return runs.map(({ statement, rows }) => ({
    statement,
    count: rows.length,
    columns: rows[0].map((first, at) =>
      rows.every((row) => row[at] === first) ? first : rows.map((row) => row[at]!),
    ),
  }));
}

export function unpackChanges(packed: readonly PackedChanges[]): Changes {
  return packed.flatMap(({ statement, count, columns }) =>
    Array.from({ length: count }, (_, at) => ({
      statement,
      values: columns.map((column) => (isList(column) ? column[at]! : column)),
    })),
  );
}

export const packResult = ({ changedRows, lastRowId }: SqlChange): PackedResult => [changedRows, lastRowId];

export const unpackResult = ([changedRows, lastRowId]: PackedResult): SqlChange => ({
  changedRows,
  lastRowId,
});

const isList = (column: SqlValue | readonly SqlValue[]): column is readonly SqlValue[] =>
  Array.isArray(column);
