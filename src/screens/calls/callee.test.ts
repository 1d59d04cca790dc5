import { expect, test, vi } from 'vitest';
import { profileWire } from '#data/people/wire.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { callWire as wire } from '#realtime/calls/wire.ts';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { Callee } from './callee.ts';

const known = (id: number, price: number) => ({ id, price }) as CallEntryRecord;
const answer = (id: number, price: number) => ({
  [wire.id]: id,
  [profileWire.userId]: '10002',
  [wire.price]: price,
});

test('shows the list’s entry until the service answers, and another person once they are picked', async () => {
  const gateway = new FakeGateway({ [wire.entryPath]: answer(1, 15) });
  const callee = releaseAfterTest(new Callee(gateway, 1, known(1, 10)));
  callee.start();
  expect(callee.entry.value).toMatchObject({ id: 1, price: 10 });
  await vi.waitFor(() => expect(callee.entry.value).toMatchObject({ id: 1, price: 15 }));

  callee.load();
  callee.show(known(2, 20));
  await new Promise((resolve) => setTimeout(resolve));
  expect(callee.entry.value).toMatchObject({ id: 2, price: 20 });
});

test('without an entry from a list it waits for the service, and can ask again', async () => {
  const gateway = new FakeGateway({ [wire.entryPath]: unreachable() });
  const callee = releaseAfterTest(new Callee(gateway, 1, null));
  callee.start();
  await vi.waitFor(() => expect(callee.error.value).not.toBeNull());
  gateway.answer(wire.entryPath, answer(1, 15));
  callee.load();
  await vi.waitFor(() => expect(callee.entry.value).toMatchObject({ id: 1, price: 15 }));
});
