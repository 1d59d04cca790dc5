import { decodeJsonMap, optionalText, readJsonList, requiredText } from '#core/json.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import type { UserProfile } from '#data/user_profile.ts';
import type { SecretStorage } from '#platform/platform.ts';
import { rememberedAccountWire as wire } from './sign_in_wire.ts';

/** An account that can be chosen on the sign-in page. Its password is not here but among the secrets. */
export interface StoredAccountEntry {
  readonly userId: string;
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

/** Who has signed in on this device with a password, the latest first. */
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

  /** None when it could not be kept: the person types it then. */
  passwordOf({ userId }: StoredAccountEntry): Promise<string | null> {
    return this.secrets.read(secretName(userId));
  }

  /** The account moves to the front; what is known of its person stays. */
  async remember(userId: string, account: string, password: string): Promise<void> {
    await this.change((entries) => {
      const known = entries.find((entry) => entry.userId === userId);
      const { avatarUrl = null, displayName = null } = known ?? {};
      const others = entries.filter((entry) => entry.userId !== userId);
      return [{ userId, account, avatarUrl, displayName }, ...others];
    });
    await this.secrets.write(secretName(userId), password);
  }

  /** Gives those that are left. */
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

  /** Older installations kept passwords in the list itself: they move to the secrets, then are erased here. */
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

function readPlainPassword(value: unknown): { userId: string; password: string } | null {
  const map = decodeJsonMap(value);
  const password = optionalText(map, wire.password);
  return password === null ? null : { userId: requiredText(map, wire.userId), password };
}

const secretName = (userId: string) => `${wire.password}.${userId}`;

/** Shows the person's present name and picture where their account is remembered. */
export async function updateStoredAccountEntry(
  settings: Pick<SettingsStore, 'changeTexts'>,
  { id, avatarUrl, displayName }: UserProfile,
): Promise<void> {
  await settings.changeTexts(SettingKey.rememberedAccounts, (texts) => {
    const at = texts.findIndex((text) => decodeJsonMap(text)[wire.userId] === id);
    if (at < 0) return texts;
    // Whatever else an older installation kept here stays for `RememberedAccounts` to find.
    const known = decodeJsonMap(texts[at]);
    const present = {
      ...known,
      [wire.avatarUrl]: avatarUrl ?? known[wire.avatarUrl],
      [wire.displayName]: displayName ?? known[wire.displayName],
    };
    return texts.with(at, JSON.stringify(present));
  });
}
