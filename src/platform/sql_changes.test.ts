/*
 * Packs changes into runs, sends them through the message format and checks that unpacking
 * restores them.
 */
import { expect, test } from 'vitest';
import { packMessage, unpackMessage } from './message_format.ts';
import type { SqlValue } from './platform.ts';
import { type PackedChanges, packChanges, unpackChanges } from './sql_changes.ts';

test('unpacks the same changes in the same order', () => {
  const change = (statement: string, ...values: SqlValue[]) => ({ statement, values });
  // Makes four runs: `a` twice, `b` twice, `a` again because it is not adjacent, then `a` with
  // fewer values.
  const changes = [
    change('a', 'same', 1, null, new Uint8Array([1])),
    change('a', 'same', '1', null, new Uint8Array([1, 2])),
    change('b'),
    change('b'),
    change('a', 'same', 0, 'text', null),
    change('a', 'too few'),
  ];
  const packed = unpackMessage(packMessage(packChanges(changes))) as PackedChanges[];
  expect(unpackChanges(packed)).toEqual(changes);
  expect(unpackChanges(packChanges([{ statement: 'c' }]))).toEqual([change('c')]);
});
