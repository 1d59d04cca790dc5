import { decodeJsonMap, optionalText, readJsonList, requiredText } from '#core/json.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { rememberedAccountWire as wire } from './wire.ts';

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

/** Shows the person's present name and picture where their account is remembered. */
export async function updateStoredAccountEntry(
  settings: Pick<SettingsStore, 'changeTexts'>,
  { id, avatarUrl, displayName }: UserProfile,
): Promise<void> {
  await settings.changeTexts(SettingKey.rememberedAccounts, (texts) => {
    const entries = readJsonList(texts, readStoredAccountEntry);
    const known = entries.find(({ userId }) => userId === id);
    if (!known) return texts;
    const present = {
      ...known,
      avatarUrl: avatarUrl ?? known.avatarUrl,
      displayName: displayName ?? known.displayName,
    };
    return entries.map((entry) => writeStoredAccountEntry(entry === known ? present : entry));
  });
}
