import { Scope } from '#core/scope.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import type { AppSessionNotifier } from './app_session.ts';
import { sessionRequests as wire } from './sign_in_wire.ts';

/** How long signing out waits for the service. */
const SIGN_OUT_TIMEOUT_MS = 1000;

/**
 * Signs out. The service is told first, so that the token becomes invalid; without an answer the person is
 * signed out of this device anyway.
 */
export async function endSession(
  session: Pick<AppSessionNotifier, 'session' | 'installSession'>,
  gateway: Gateway,
): Promise<void> {
  const leaving = session.session.peek();
  if (!leaving) return;
  const scope = new Scope();
  scope.after(SIGN_OUT_TIMEOUT_MS, () => scope.release());
  const { signal } = scope;
  await ask(gateway, { path: wire.endPath, signal }).catch(() => {});
  scope.release();
  const present = session.session.peek();
  if (present === null || present === leaving) await session.installSession(null);
}
