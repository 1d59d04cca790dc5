/*
 * Keeps the playback settings in the settings store and publishes them as a signal. Reads and
 * changes both end in `applySettings`, which switches picture-in-picture off where the device
 * lacks it and emits only if the result differs. A change starts from the record in the store, not
 * from the published values, so choices made in another window or unsupported here are kept. A
 * change made elsewhere leads to a new read.
 */
import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { decodeJsonMap, optionalBool, optionalInt } from '#core/json.ts';
import { sameValue } from '#core/same_value.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import type { PictureInPicture } from '#platform/platform.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import { settingsWire as wire } from './wire.ts';

/** The layout of the feed: full-screen pages or a grid. */
export const FeedLayout = enumeration('FeedLayout', {
  pager: { reportedAs: 'pager' },
  grid: { reportedAs: 'grid' },
});
export type FeedLayout = MemberOf<typeof FeedLayout>;

interface SettingsRecord {
  /** Videos continue in a small window when the person leaves the application. */
  readonly pictureInPicture: boolean;
  /** Null until the stored settings are read. */
  readonly feedLayout: FeedLayout | null;
  readonly autoplayOnWifi: boolean;
}

/**
 * Fills each missing key with its default, so `{}` gives true, grid, true. Only index 0 is the
 * pager; 1, no index, or an index unknown here, such as 2, becomes the grid.
 */
function readSettingsRecord(value: unknown): SettingsRecord {
  const map = decodeJsonMap(value);
  return {
    pictureInPicture: optionalBool(map, wire.pictureInPicture) ?? true,
    feedLayout: optionalInt(map, wire.feedLayout) === 0 ? FeedLayout.pager : FeedLayout.grid,
    autoplayOnWifi: optionalBool(map, wire.autoplayOnWifi) ?? true,
  };
}

/** The playback settings. They belong to the device, not to an account. */
export class SettingsProvider {
  /** The person's choices, including ones that this device does not support. */
  private chosen: SettingsRecord = { pictureInPicture: true, feedLayout: null, autoplayOnWifi: true };
  /**
   * Must stay above `settingsHolder`: fields are initialised in order, and that one uses both the
   * scope and `chosen`.
   */
  private readonly scope = new Scope();
  private readonly settingsHolder = this.scope.own(new ValueHolder(this.chosen));

  readonly settings: ReadonlySignal<SettingsRecord> = this.settingsHolder;

  constructor(
    private readonly store: Pick<SettingsStore, 'readRecord' | 'changeRecord' | 'changedElsewhere'>,
    private readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>,
    private readonly pictureInPicture: Pick<PictureInPicture, 'available'>,
  ) {
    // Listens before the first read begins, so a change that arrives during that read leads to
    // another one.
    this.scope.own(store.changedElsewhere.listen(() => void this.restore()));
    void this.restore();
  }

  /** Whether the device supports picture-in-picture. Without it the setting is off. */
  get pipCapable(): boolean {
    return this.pictureInPicture.available;
  }

  async setPictureInPicture(on: boolean): Promise<void> {
    // Awaited before the report, so a change that could not be stored is not reported.
    await this.change({ pictureInPicture: on });
    this.telemetry.reportEventIfEnabled('settingSwitch', { switchedTo: on ? wire.on : wire.off });
  }

  async setAutoplayOnWifi(on: boolean): Promise<void> {
    await this.change({ autoplayOnWifi: on });
  }

  async setFeedLayout(feedLayout: FeedLayout): Promise<void> {
    await this.change({ feedLayout });
    this.telemetry.reportEventIfEnabled('feedLayout', { layout: feedLayout.reportedAs });
  }

  release(): void {
    this.scope.release();
  }

  private async restore(): Promise<void> {
    // A failed read counts as no record. The defaults then replace the null layout, and whoever
    // waits for it can go on.
    const stored = await this.store
      .readRecord(SettingKey.settingsRecord, readSettingsRecord)
      .catch(() => null);
    this.applySettings(stored ?? readSettingsRecord({}));
  }

  private change(changes: Partial<SettingsRecord>): Promise<void> {
    // The new settings are applied inside the callback, before the store receives the record to
    // write. What is returned is `next` with the person's own choice, not the value masked for
    // this device.
    return this.store.changeRecord(SettingKey.settingsRecord, (stored) => {
      const next = { ...readSettingsRecord(stored), ...changes };
      this.applySettings(next);
      return {
        [wire.pictureInPicture]: next.pictureInPicture,
        [wire.feedLayout]: next.feedLayout?.index ?? null,
        [wire.autoplayOnWifi]: next.autoplayOnWifi,
      };
    });
  }

  /** Applies the settings. Emits only real changes. */
  private applySettings(next: SettingsRecord): void {
    this.chosen = next;
    // A choice of true on a device without support is published as false, while `next` keeps the
    // true.
    const usable = { ...next, pictureInPicture: next.pictureInPicture && this.pipCapable };
    // Compares the masked values: where picture-in-picture is not supported, switching it on
    // changes nothing that is shown and emits nothing.
    if (!sameValue(usable, this.settingsHolder.peek())) this.settingsHolder.value = usable;
  }
}
