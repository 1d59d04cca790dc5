/*
 * Checks how a version becomes a number, and that `AppUpdates` sends the installed version and
 * keeps its last good answer when a later check fails.
 */
import { expect, test } from 'vitest';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { AppUpdates, versionNumber } from './app_updates.ts';
import { updateWire as wire } from './wire.ts';

// Each part is padded to four digits and the results are joined: 1.0.0 gives 0001 0000 0000, which
// is 100000000. A single part such as 2 gives 0002, so leading zeros disappear.
test.each([
  ['1.0.0', 100000000],
  ['1.12.3', 100120003],
  ['2', 2],
])('numbers the version %s', (version, number) => {
  expect(versionNumber(version)).toBe(number);
});

test('asks for versions newer than the installed one, and keeps the last answer', async () => {
  const answer = { [wire.newer]: true, [wire.version]: '1.1.0', [wire.url]: 'https://a.example/' };
  const gateway = new FakeGateway({ [wire.path]: answer });
  const updates = new AppUpdates(gateway, { application: { name: 'a', version: '1.0.0', build: 1 } });
  expect(updates.latest.value).toBeNull();
  const info = { newer: true, version: '1.1.0', notes: '', url: 'https://a.example/', forced: false };
  expect(await updates.check()).toEqual(info);
  expect(gateway.paramsOf(wire.path)).toEqual([{ version: '1.0.0', versionNumber: 100000000 }]);
  gateway.answer(wire.path, unreachable());
  await expect(updates.check()).rejects.toThrow();
  expect(updates.latest.value).toEqual(info);
});
