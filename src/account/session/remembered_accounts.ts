import { decodeJsonMap, optionalText, readJsonList, requiredText } from '#core/json.ts';
import type { UserId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import type { SecretStorage } from '#platform/platform.ts';
import { rememberedAccountWire as wire } from './sign_in_wire.ts';

/** An account on the sign-in page. Its password is stored among the secrets, not here. */
export interface StoredAccountEntry {
  readonly userId: UserId;
  /** As it was typed. */
  readonly account: string;
  readonly avatarUrl: string | null;
  readonly displayName: string | null;
}

export function readStoredAccountEntry(value: unknown): StoredAccountEntry {
  const map = decodeJsonMap(value);
  return {
    userId: requiredText(map, wire.userId),
    account: requiredText(map, wire.account),
    avatarUrl: optionalText(map, wire.avatarUrl),
    displayName: optionalText(map, wire.displayName),
  };
}

export function writeStoredAccountEntry(entry: StoredAccountEntry): string {
  return JSON.stringify({
    [wire.userId]: entry.userId,
    [wire.account]: entry.account,
    [wire.avatarUrl]: entry.avatarUrl,
    [wire.displayName]: entry.displayName,
  });
}

/** The accounts that have signed in on this device with a password, latest first. */
export class RememberedAccounts {
  constructor(
    private readonly settings: Pick<SettingsStore, 'changeTexts' | 'readTexts'>,
    private readonly secrets: SecretStorage,
  ) {}

  async all(): Promise<readonly StoredAccountEntry[]> {
    await this.protectPasswords();
    const texts = await this.settings.readTexts(SettingKey.rememberedAccounts);
    return readJsonList(texts, readStoredAccountEntry);
  }

  /** The stored password; null when there is none. */
  passwordOf({ userId }: StoredAccountEntry): Promise<string | null> {
    return this.secrets.read(secretName(userId));
  }

  /** Stores an account and moves it to the front. Its name and picture stay. */
  async remember(userId: UserId, account: string, password: string): Promise<void> {
    await this.change((entries) => {
      const known = entries.find((entry) => entry.userId === userId);
      const { avatarUrl = null, displayName = null } = known ?? {};
      const others = entries.filter((entry) => entry.userId !== userId);
      return [{ userId, account, avatarUrl, displayName }, ...others];
    });
    await this.secrets.write(secretName(userId), password);
  }

  /** Removes an account and returns the others. */
  async forget({ userId }: Pick<StoredAccountEntry, 'userId'>): Promise<readonly StoredAccountEntry[]> {
    await this.secrets.write(secretName(userId), null);
    await this.change((entries) => entries.filter((entry) => entry.userId !== userId));
    return this.all();
  }

  private async change(
    change: (entries: readonly StoredAccountEntry[]) => readonly StoredAccountEntry[],
  ): Promise<void> {
    await this.protectPasswords();
    await this.settings.changeTexts(SettingKey.rememberedAccounts, (texts) =>
      change(readJsonList(texts, readStoredAccountEntry)).map(writeStoredAccountEntry),
    );
  }

  /** Moves passwords of older installations from the list to the secrets. */
  private async protectPasswords(): Promise<void> {
    const texts = (await this.settings.readTexts(SettingKey.rememberedAccounts)) ?? [];
    if (!texts.some((text) => wire.password in decodeJsonMap(text))) return;
    for (const { userId, password } of readJsonList(texts, readPlainPassword)) {
      if (!this.secrets.has(secretName(userId))) await this.secrets.write(secretName(userId), password);
    }
    await this.settings.changeTexts(SettingKey.rememberedAccounts, (present) =>
      readJsonList(present, readStoredAccountEntry).map(writeStoredAccountEntry),
    );
  }
}

function readPlainPassword(value: unknown): { userId: UserId; password: string } | null {
  const map = decodeJsonMap(value);
  const password = optionalText(map, wire.password);
  return password === null ? null : { userId: requiredText(map, wire.userId), password };
}

const secretName = (userId: UserId) => `${wire.password}.${userId}`;

/** Updates the name and picture of a remembered account. */
export async function updateStoredAccountEntry(
  settings: Pick<SettingsStore, 'changeTexts'>,
  { id, avatarUrl, displayName }: UserProfile,
): Promise<void> {
  await settings.changeTexts(SettingKey.rememberedAccounts, (texts) => {
    const at = texts.findIndex((text) => decodeJsonMap(text)[wire.userId] === id);
    if (at < 0) return texts;
    // Keep other fields: `RememberedAccounts` still needs those of older installations.
    const known = decodeJsonMap(texts[at]);
    const present = {
      ...known,
      [wire.avatarUrl]: avatarUrl ?? known[wire.avatarUrl],
      [wire.displayName]: displayName ?? known[wire.displayName],
    };
    return texts.with(at, JSON.stringify(present));
  });
}
