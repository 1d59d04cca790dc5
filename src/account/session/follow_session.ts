import { LatestOnly, type Turn } from '#core/latest_only.ts';
import type { UserId } from '#data/ids.ts';
import type { AppSessionNotifier } from './app_session.ts';

/**
 * One person's session, from sign-in to sign-out. Pass `signal` to each request, and check `current` after each
 * `await`: later answers must be ignored.
 */
export interface SignedIn extends Turn {
  readonly userId: UserId;
}

/** The part of `AppSessionNotifier` that stores need to follow the session. */
export type Session = Pick<AppSessionNotifier, 'session' | 'userId'>;

export interface SessionFollower {
  /** The current person, or null. */
  readonly signedIn: SignedIn | null;
  release(): void;
}

/**
 * Calls `onIn` at each sign-in, and at once when somebody is signed in. Calls `onOut` when that person leaves,
 * also when another one replaces them.
 */
export function followSession(
  session: Session,
  { onIn, onOut }: { onIn?(signedIn: SignedIn): void; onOut?(): void },
): SessionFollower {
  const turns = new LatestOnly();
  let signedIn: SignedIn | null = null;
  const stop = session.session.subscribe(() => {
    turns.cancel();
    if (signedIn) {
      signedIn = null;
      onOut?.();
    }
    const { userId } = session;
    if (userId === null) return;
    signedIn = Object.assign(turns.begin(), { userId });
    onIn?.(signedIn);
  });
  return {
    get signedIn() {
      return signedIn;
    },
    release() {
      stop();
      turns.release();
      signedIn = null;
    },
  };
}
