import { type Gateway, GatewayError } from '#net/gateway.ts';
import type { AppSessionNotifier } from './app_session.ts';
import { sessionRequests as wire } from './sign_in_wire.ts';

/**
 * Signs the person out, at the service first: its token is worth nothing afterwards. While the service
 * cannot be told, the session stays and this fails.
 */
export async function endSession(
  session: Pick<AppSessionNotifier, 'session' | 'installSession'>,
  gateway: Pick<Gateway, 'request'>,
): Promise<void> {
  const leaving = session.session.peek();
  if (!leaving) return;
  try {
    await gateway.request({ kind: 'signed', path: wire.endPath, repeatable: true }, () => {});
  } catch (error) {
    const endedBefore = error instanceof GatewayError && error.kind === 'signedOut';
    if (!endedBefore) throw error;
  }
  const present = session.session.peek();
  if (present === null || present === leaving) await session.installSession(null);
}
