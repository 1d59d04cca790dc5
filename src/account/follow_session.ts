import { latestOnly, type Turn } from '#core/latest_only.ts';
import type { AppSessionNotifier } from './app_session.ts';

/**
 * One person's time in the application, from sign-in to sign-out. Hand `signal` to each request and ask
 * `current` after each wait: what comes later belongs to nobody.
 */
export interface SignedIn extends Turn {
  readonly userId: string;
}

/** What a store needs of `AppSessionNotifier` to follow it. */
export type Session = Pick<AppSessionNotifier, 'session' | 'userId'>;

export interface SessionFollower {
  /** Who is here now. */
  readonly signedIn: SignedIn | null;
  release(): void;
}

/**
 * Calls `onIn` at each sign-in, and at once when someone is signed in already; `onOut` when that person
 * leaves, also when another takes their place.
 */
export function followSession(
  session: Session,
  { onIn, onOut }: { onIn?(signedIn: SignedIn): void; onOut?(): void },
): SessionFollower {
  const turns = latestOnly();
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
