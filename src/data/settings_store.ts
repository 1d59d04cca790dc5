import { Emitter, type Events } from '#core/emitter.ts';
import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { decodeJsonMap, type JsonMap } from '#core/json.ts';
import type { JsonValue } from '#core/json_value.ts';
import type { SettingsStorage, SettingValue } from '#platform/platform.ts';

/** Settings kept on the device between runs, each under its own name. */
export const SettingKey = enumeration('SettingKey', {
  /** Always empty: the session is stored with the secrets. */
  persistedSession: { key: 'session' },
  generatedId: { key: 'generated_id' },
  /** Every sign-in clears it. */
  noticePending: { key: 'notice_pending' },
  rememberedAccounts: { key: 'remembered_accounts' },
  /** The clip of a series that someone watched last. The suffix holds the ids of the person and the series. */
  lastSeen: { key: 'last_seen' },
  searchHistory: { key: 'search_history' },
  signInTicket: { key: 'sign_in_ticket' },
  codeResendTime: { key: 'code_resend_time' },
  settingsRecord: { key: 'settings_record' },
  linkNoticeTime: { key: 'link_notice_time' },
  startCount: { key: 'start_count' },
  /** Opening a payment page in another application has failed. */
  paymentHandoffFailed: { key: 'payment_handoff_failed' },
  shownTours: { key: 'shown_tours' },
  spare: { key: 'spare' },
});
export type SettingKey = MemberOf<typeof SettingKey>;

type KindOf<T extends SettingValue> = T extends string
  ? 'string'
  : T extends number
    ? 'number'
    : T extends boolean
      ? 'boolean'
      : 'texts';

const SUFFIX_SEPARATOR = '.';

/**
 * Settings that the person or the application changes at run time. The first read loads all of them into
 * memory. A write takes effect at once and is stored in the background.
 */
export class SettingsStore {
  private loading: Promise<Map<string, SettingValue>> | undefined;
  private readonly changedElsewhereEmitter = new Emitter();

  /** Emits when another window has changed a setting. */
  readonly changedElsewhere: Events = this.changedElsewhereEmitter;

  constructor(private readonly storage: SettingsStorage) {
    storage.changedElsewhere?.listen(({ name, value }) => {
      this.loading
        ?.then((entries) => {
          keepIn(entries, name, value);
          this.changedElsewhereEmitter.emit();
        })
        .catch(() => {}); // the next load reads it
    });
  }

  /** The readers return null when the setting is missing or of another type. */
  readText = (key: SettingKey) => this.read<string>(key, 'string');
  readInt = (key: SettingKey) => this.read<number>(key, 'number');
  readBool = (key: SettingKey) => this.read<boolean>(key, 'boolean');
  readTexts = (key: SettingKey) => this.read<readonly string[]>(key, 'texts');

  /** Null removes the entry. A number that is not whole is ignored, and the old value stays. */
  async write(key: SettingKey, value: SettingValue | null): Promise<void> {
    if (typeof value === 'number' && !Number.isSafeInteger(value)) return;
    await this.keep(key.key, value);
  }

  /** Changes a list of texts in one step, so that simultaneous changes are both kept. */
  async changeTexts(key: SettingKey, change: (texts: readonly string[]) => readonly string[]): Promise<void> {
    const entries = await this.open();
    const stored = entries.get(key.key);
    const texts = Array.isArray(stored) ? stored : [];
    const changed = change(texts);
    if (changed !== texts) this.put(entries, key.key, changed);
  }

  /** The record stored under the key and suffix; null when there is none. Throws when it cannot be read. */
  async readRecord<T>(key: SettingKey, read: (map: JsonMap) => T, suffix?: string): Promise<T | null> {
    const stored = (await this.open()).get(entryName(key, suffix));
    return typeof stored === 'string' ? read(decodeJsonMap(JSON.parse(stored))) : null;
  }

  async writeRecord(key: SettingKey, record: JsonValue | null, suffix?: string): Promise<void> {
    await this.keep(entryName(key, suffix), record === null ? null : JSON.stringify(record));
  }

  /**
   * Changes a record in one step, so that the changes of all windows are kept. `change` gets an empty record when
   * there is none that can be read.
   */
  async changeRecord(key: SettingKey, change: (record: JsonMap) => JsonValue): Promise<void> {
    const entries = await this.open();
    this.put(entries, key.key, JSON.stringify(change(decodeJsonMap(entries.get(key.key)))));
  }

  /** Removes the records whose suffix begins with this text. */
  async removeRecords(key: SettingKey, suffixStart: string): Promise<void> {
    const entries = await this.open();
    for (const name of [...entries.keys()]) {
      if (name.startsWith(entryName(key, suffixStart))) this.put(entries, name, null);
    }
  }

  private async read<T extends SettingValue>(key: SettingKey, kind: KindOf<T>): Promise<T | null> {
    const stored = (await this.open()).get(key.key);
    if (stored === undefined) return null;
    return (Array.isArray(stored) ? 'texts' : typeof stored) === kind ? (stored as T) : null;
  }

  private async keep(name: string, value: SettingValue | null): Promise<void> {
    this.put(await this.open(), name, value);
  }

  private put(entries: Map<string, SettingValue>, name: string, value: SettingValue | null): void {
    keepIn(entries, name, value);
    this.storage.write(name, value).catch(reportFailedWrite);
  }

  private open(): Promise<Map<string, SettingValue>> {
    this.loading ??= this.storage.load().then(
      (entries) => new Map(entries),
      (error) => {
        this.loading = undefined; // the next read tries again
        throw error;
      },
    );
    return this.loading;
  }
}

function keepIn(entries: Map<string, SettingValue>, name: string, value: SettingValue | null): void {
  if (value === null) entries.delete(name);
  else entries.set(name, value);
}

function entryName({ key }: SettingKey, suffix: string | undefined): string {
  return suffix === undefined ? key : key + SUFFIX_SEPARATOR + suffix;
}

function reportFailedWrite(error: unknown): void {
  console.warn('a setting could not be kept', error);
}
