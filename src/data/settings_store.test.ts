/*
 * Runs `SettingsStore` over a mocked storage. Its `write` keeps nothing, so a value read back
 * after a write comes from the map that the store loaded once and then changes in place. The last
 * tests cover changes and reads that overlap while that map is still loading.
 */
import { expect, test, vi } from 'vitest';
import type { JsonValue } from '#core/json_value.ts';
import type { SettingValue } from '#platform/platform.ts';
import { SettingKey, SettingsStore } from './settings_store.ts';

function storage(entries: Record<string, SettingValue> = {}) {
  return {
    load: vi.fn(async () => new Map(Object.entries(entries))),
    write: vi.fn(async (_name: string, _value: SettingValue | null) => {}),
  };
}

test('reads only values of the right type, and a written value at once', async () => {
  const settings = new SettingsStore(storage({ start_count: 'many', payment_handoff_failed: true }));
  expect(await settings.readInt(SettingKey.startCount)).toBeNull();
  expect(await settings.readBool(SettingKey.paymentHandoffFailed)).toBe(true);
  await settings.write(SettingKey.startCount, 3);
  // Not a whole number, so `write` returns before it touches the map and 3 stays.
  await settings.write(SettingKey.startCount, 1.5);
  expect(await settings.readInt(SettingKey.startCount)).toBe(3);
  await settings.write(SettingKey.searchHistory, ['猫', '灯']);
  expect(await settings.readTexts(SettingKey.searchHistory)).toEqual(['猫', '灯']);
  await settings.write(SettingKey.searchHistory, null);
  expect(await settings.readTexts(SettingKey.searchHistory)).toBeNull();
});

test('keeps one record per suffix, separate from the one without a suffix', async () => {
  const kept = storage();
  const settings = new SettingsStore(kept);
  await settings.writeRecord(SettingKey.lastSeen, { seen: 3 }, 'u7');
  const read = (suffix?: string) => settings.readRecord(SettingKey.lastSeen, (map) => map['seen'], suffix);
  expect([await read('u7'), await read()]).toEqual([3, null]);
  expect(kept.write).toHaveBeenCalledWith('last_seen.u7', '{"seen":3}');
  // The start `u` gives the prefix `last_seen.u`, which matches `last_seen.u7`.
  await settings.removeRecords(SettingKey.lastSeen, 'u');
  expect(await read('u7')).toBeNull();
});

test('keeps simultaneous changes of a record, and begins anew when it cannot be read', async () => {
  // `changeRecord` starts from an empty record here, whereas `readRecord` would throw on this
  // text.
  const settings = new SettingsStore(storage({ settings_record: '{broken' }));
  const set = (name: string) =>
    settings.changeRecord(SettingKey.settingsRecord, (record) => ({ ...record, [name]: true }) as JsonValue);
  // Both wait for one load; each then reads, changes and puts back without an await between, so
  // the second builds on the first.
  await Promise.all([set('one'), set('other')]);
  const record = await settings.readRecord(SettingKey.settingsRecord, (map) => map);
  expect(record).toEqual({ one: true, other: true });
});

test('a failed first load rejects the waiting reads; the next read loads again', async () => {
  const kept = storage({ start_count: 4 });
  kept.load.mockRejectedValueOnce(new Error('no disk'));
  const settings = new SettingsStore(kept);
  // Both reads share the one pending load and fail with it. The failure clears it, so the third
  // read causes the second load.
  const both = [settings.readInt(SettingKey.startCount), settings.readInt(SettingKey.startCount)];
  expect((await Promise.allSettled(both)).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(await settings.readInt(SettingKey.startCount)).toBe(4);
  expect(kept.load).toHaveBeenCalledTimes(2);
});
