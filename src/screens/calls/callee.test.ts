import { expect, test } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { Callee } from './callee.ts';

const entry = (id: number, price: number) => ({ id, price }) as CallEntryRecord;

test('shows what the list learns of somebody, also after another one was picked', () => {
  const list = (...items: CallEntryRecord[]) => ({ items, next: 0, loaded: true });
  const listed = new ValueHolder(list());
  const callee = releaseAfterTest(new Callee(new FakeGateway({}), 1, entry(1, 10), listed));
  expect(callee.entry.value).toMatchObject({ id: 1, price: 10 });
  listed.value = list(entry(2, 20), entry(1, 15));
  expect(callee.entry.value).toMatchObject({ id: 1, price: 15 });
  callee.show(entry(2, 10));
  expect(callee.entry.value).toMatchObject({ id: 2, price: 20 });
});
