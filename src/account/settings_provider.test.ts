/*
 * Runs the settings provider on a real SettingsStore whose load and write are small in-memory
 * functions. The helper keeps written values in a map, and starting a second provider on that map
 * plays a restart. The test with two windows crosses two emitters instead, so that what one store
 * writes reaches the other as a change event. Reading is asynchronous, so the tests poll until the
 * layout is no longer null.
 */
import { expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { SettingsStore } from '#data/settings_store.ts';
import type { SettingChange, SettingValue } from '#platform/platform.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { FeedLayout, SettingsProvider } from './settings_provider.ts';

function device(stored?: string) {
  // Shared by each `start()` of one device. That is what lets a later start see what an earlier
  // provider wrote.
  const kept = new Map<string, SettingValue>(stored === undefined ? [] : [['settings_record', stored]]);
  const write = async (name: string, value: SettingValue | null) => void (value && kept.set(name, value));
  const telemetry = new RecordedTelemetry();
  return {
    telemetry,
    start: async (available = true) => {
      const store = new SettingsStore({ load: async () => kept, write });
      const provider = releaseAfterTest(new SettingsProvider(store, telemetry, { available }));
      // The constructor does not wait for its first read. A layout that is no longer null shows
      // that the read has been applied.
      await expect.poll(() => provider.settings.value.feedLayout).not.toBeNull();
      return provider;
    },
  };
}

const usual = { pictureInPicture: true, feedLayout: FeedLayout.grid, autoplayOnWifi: true };

// Only a stored 0 means the pager; a missing or unknown index gives the grid. One value of the
// wrong kind discards the whole record: the `false` for autoplay next to "no" is lost too.
test.each([
  ['nothing', undefined, usual],
  ['the first layout', '{"feedLayout":0}', { ...usual, feedLayout: FeedLayout.pager }],
  ['a layout of a later version', '{"feedLayout":2}', usual],
  ['a switch that is off', '{"autoplayOnWifi":false}', { ...usual, autoplayOnWifi: false }],
  ['a value of another kind', '{"autoplayOnWifi":false,"pictureInPicture":"no"}', usual],
  ['no JSON', '{', usual],
])('starts with the stored settings: %s', async (_, stored, expected) => {
  expect((await device(stored).start()).settings.value).toEqual(expected);
});

test('changes survive a restart, and are reported where required', async () => {
  const { start, telemetry } = device();
  const settings = await start();
  await settings.setPictureInPicture(false);
  await settings.setFeedLayout(FeedLayout.pager);
  await settings.setAutoplayOnWifi(false);
  const changed = { pictureInPicture: false, feedLayout: FeedLayout.pager, autoplayOnWifi: false };
  expect((await start()).settings.value).toEqual(changed);
  await settings.setPictureInPicture(true);
  // Three switches and one layout were set, but autoplay is not reported, so three events remain.
  expect(telemetry.take()).toEqual([
    { event: 'setting_switch', switched_to: 'disabled' },
    { event: 'feed_layout', layout: 'pager' },
    { event: 'setting_switch', switched_to: 'enabled' },
  ]);
});

test('windows show what the others have changed, and keep it', async () => {
  const elsewhere = [new Emitter<SettingChange>(), new Emitter<SettingChange>()];
  const windows = elsewhere.map((changedElsewhere, own) => {
    const write = async (name: string, value: SettingValue | null) =>
      elsewhere[1 - own]!.emit({ name, value });
    // Loads nothing, so a window can learn of the other's change only through the emitter.
    const store = new SettingsStore({ load: async () => new Map(), write, changedElsewhere });
    return releaseAfterTest(new SettingsProvider(store, new RecordedTelemetry(), { available: true }));
  });
  await expect.poll(() => windows[1]!.settings.value.feedLayout).not.toBeNull();
  await windows[0]!.setAutoplayOnWifi(false);
  await expect.poll(() => windows[1]!.settings.value.autoplayOnWifi).toBe(false);
  // This write must build on the stored record with autoplay already off, or it would switch
  // autoplay on again in both windows.
  await windows[1]!.setFeedLayout(FeedLayout.pager);
  const changed = { ...usual, feedLayout: FeedLayout.pager, autoplayOnWifi: false };
  await expect.poll(() => windows.map(({ settings }) => settings.value)).toEqual([changed, changed]);
});

test('without picture-in-picture the setting is off until the device supports it; setting the same value is no change', async () => {
  const { start } = device('{"pictureInPicture":true}');
  const settings = await start(false);
  expect(settings.settings.value).toEqual({ ...usual, pictureInPicture: false });
  const told = vi.fn();
  const stop = settings.settings.subscribe(told);
  await settings.setAutoplayOnWifi(true);
  // The one call comes from subscribing. Autoplay was on already, so setting it emits nothing.
  expect(told).toHaveBeenCalledOnce();
  stop();
  // The write above was made while the setting showed as off, yet the stored choice stayed on.
  expect((await start()).settings.value).toEqual(usual);
});
