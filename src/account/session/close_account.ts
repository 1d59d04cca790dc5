import { ChatDatabase } from '#data/chat/chat_database.ts';
import type { UserId } from '#data/ids.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import { askOnce, type Gateway, GatewayError, type GatewayFailure } from '#net/gateway.ts';
import type { Databases, FileStorage } from '#platform/platform.ts';
import { removeUnsentPictures } from '../chat/unsent_pictures.ts';
import type { AppSessionNotifier } from './app_session.ts';
import type { RememberedAccounts } from './remembered_accounts.ts';
import { sessionRequests as wire } from './sign_in_wire.ts';

interface AccountClosingServices {
  readonly session: Pick<AppSessionNotifier, 'session' | 'installSession'>;
  readonly gateway: Gateway;
  readonly accounts: Pick<RememberedAccounts, 'forget'>;
  readonly settings: Pick<SettingsStore, 'removeRecords'>;
  readonly databases: Databases;
  readonly files: Pick<FileStorage, 'remove'>;
  /** Removes the person's stored uploads. */
  readonly removeTransfers: (userId: UserId) => Promise<void>;
}

/**
 * Closes the account at the service, signs out, and removes the person's data from this device. When the
 * service refuses, nothing changes. `here` is aborted when the person leaves the page.
 */
export async function closeAccount(
  { session, ...services }: AccountClosingServices,
  here: AbortSignal,
): Promise<void> {
  const leaving = session.session.peek();
  if (!leaving) return;
  const { userId } = leaving;
  await askToClose(services.gateway, here);
  const present = session.session.peek();
  if (present === null || present === leaving) await session.installSession(null);

  const chats = new ChatDatabase(services.databases, userId);
  // Errors here are only logged: the account itself is closed.
  const removals = await Promise.allSettled([
    services.accounts.forget({ userId }),
    services.settings.removeRecords(SettingKey.lastSeen, `${userId}.`),
    chats.deleteAll(),
    removeUnsentPictures(services.files, userId),
    services.removeTransfers(userId),
  ]);
  chats.release();
  for (const removal of removals) {
    if (removal.status === 'rejected') console.warn('a closed account left something', removal.reason);
  }
}

/**
 * Requests the closing. After a lost answer, the second try finds that the session ended with the account. It is not
 * made for a person who has left: perhaps the first request did not arrive, and they have changed their mind.
 */
async function askToClose(gateway: Gateway, here: AbortSignal): Promise<void> {
  const close = () => askOnce(gateway, { path: wire.closePath });
  const failedAs = (error: unknown, kind: GatewayFailure) =>
    error instanceof GatewayError && error.kind === kind;
  try {
    await close();
  } catch (error) {
    if (!failedAs(error, 'unreachable') || here.aborted) throw error;
    await close().catch((next) => {
      if (!failedAs(next, 'signedOut')) throw next;
    });
  }
}
