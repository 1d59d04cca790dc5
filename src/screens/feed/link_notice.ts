import type { WalletStore } from '#account/coins/wallet_store.ts';
import type { CurrentUserStore } from '#account/current_user_store.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import type { HomePopupQueue } from '#screens/home/home_popup_queue.ts';

const SHOWN_EVERY_S = 3600;

/** Shows the service's link after a visit to a room: only to paying people, at most once an hour. */
export async function showLinkNoticeIfDue(
  queue: Pick<HomePopupQueue, 'add'>,
  wallet: Pick<WalletStore, 'hasSpent'>,
  settings: Pick<SettingsStore, 'readInt' | 'write'>,
  currentUser: Pick<CurrentUserStore, 'profile'>,
): Promise<void> {
  if (!wallet.hasSpent.peek()) return;
  const now = Math.floor(Date.now() / 1000);
  const last = await settings.readInt(SettingKey.linkNoticeTime);
  const link = currentUser.profile.peek()?.noticeUrl;
  // After the device's clock was set back, the last time may be far ahead.
  if ((last !== null && Math.abs(now - last) < SHOWN_EVERY_S) || !link || !tryParseUri(link)) return;
  queue.add({ kind: 'linkNotice', link });
  await settings.write(SettingKey.linkNoticeTime, now);
}
