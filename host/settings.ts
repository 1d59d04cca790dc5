/*
 * Keeps settings as readable JSON through a MapFile, which answers reads from memory and stores
 * changes. Values of unsupported types are dropped while reading, so one such entry does not cost
 * the others.
 */
import { join } from 'node:path';
import { Emitter } from '#core/emitter.ts';
import type { SettingsStorage, SettingValue } from '#platform/platform.ts';
import { MapFile } from './map_file.ts';

type SettingChanges = Readonly<Record<string, SettingValue | null>>;

export class FileSettings implements SettingsStorage {
  /** Changes that a page has made, for the other pages. */
  readonly writtenByPages = new Emitter<{ readonly writer: object; readonly changes: SettingChanges }>();
  private readonly file: MapFile<SettingValue>;

  constructor(folder: string) {
    this.file = new MapFile(join(folder, 'settings.json'), {
      // Object.entries throws on the content null, as JSON.parse does on torn text; the whole file
      // then counts as damaged.
      read: (bytes) =>
        new Map(
          Object.entries<SettingValue>(JSON.parse(bytes.toString())).filter(([, value]) => isSetting(value)),
        ),
      write: (entries) => JSON.stringify(Object.fromEntries(entries), null, 1),
    });
  }

  get entries(): ReadonlyMap<string, SettingValue> {
    return this.file.entries;
  }

  async load(): Promise<ReadonlyMap<string, SettingValue>> {
    // A copy: later writes do not change what the caller holds.
    return new Map(this.file.entries);
  }

  write(name: string, value: SettingValue | null): Promise<void> {
    return this.file.set(name, value);
  }

  release(): Promise<void> {
    return this.file.release();
  }
}

/**
 * An empty list passes; null and nested objects do not.
 */
function isSetting(value: unknown): value is SettingValue {
  if (Array.isArray(value)) return value.every((item) => typeof item === 'string');
  return ['string', 'number', 'boolean'].includes(typeof value);
}
