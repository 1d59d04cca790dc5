import { Scope } from '#core/scope.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import type { AppSessionNotifier } from './app_session.ts';
import { sessionRequests as wire } from './sign_in_wire.ts';

/** Whoever hands the device on does not wait for the network. */
const TELL_MS = 1000;

/**
 * Signs the person out. The service is told first, so that the token is worth nothing afterwards; without an
 * answer they are signed out of this device all the same.
 */
export async function endSession(
  session: Pick<AppSessionNotifier, 'session' | 'installSession'>,
  gateway: Pick<Gateway, 'request'>,
): Promise<void> {
  const leaving = session.session.peek();
  if (!leaving) return;
  const scope = new Scope();
  scope.after(TELL_MS, () => scope.release());
  const { signal } = scope;
  await ask(gateway, { path: wire.endPath, signal }).catch(() => {});
  scope.release();
  const present = session.session.peek();
  if (present === null || present === leaving) await session.installSession(null);
}
