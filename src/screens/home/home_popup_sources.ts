import type { AppUpdates } from '#account/app_updates.ts';
import type { CurrentUserStore } from '#account/current_user_store.ts';
import type { SessionConfigStore } from '#telemetry/session_config_store.ts';
import type { HomePopupQueue } from './home_popup_queue.ts';

type Queue = Pick<HomePopupQueue, 'add'>;

/** Announces a newer version. Every start checks, so a failed check shows nothing. */
export async function queueUpdatePopup(queue: Queue, updates: Pick<AppUpdates, 'check'>): Promise<void> {
  const info = await updates.check().catch(() => null);
  if (info?.newer) queue.add({ kind: 'appUpdate', info });
}

/** Shows the service's notice at every second start of the application. */
export async function queueUserNoticePopup(
  queue: Queue,
  { launchCount }: Pick<SessionConfigStore, 'launchCount'>,
  currentUser: Pick<CurrentUserStore, 'ready'>,
): Promise<void> {
  try {
    if ((await launchCount) % 2 === 1) return;
    const { popupNotice } = await currentUser.ready();
    if (popupNotice) queue.add({ kind: 'userNotice', notice: popupNotice });
  } catch {
    // A failure is ignored: nobody waits for the notice.
  }
}
