import type { UserId } from '#data/ids.ts';
import type { AppSessionNotifier } from './session/app_session.ts';

interface Content {
  release?(): void;
}

/** What a person is writing. Release it when they have finished or given it up, and when their session ends. */
export interface OpenDraft<T> {
  readonly content: T;
  release(): void;
}

/**
 * The service may end a session while the person writes. What they open at the same place after signing in again is as
 * they left it. It stays in memory, only for them, and only until somebody else signs in.
 */
export class Drafts {
  /** By place. */
  private readonly interrupted = new Map<string, Content>();
  /** Who has written them. */
  private writer: UserId | undefined;

  constructor(private readonly session: Pick<AppSessionNotifier, 'session' | 'endedBecause'>) {}

  open<T extends object>(place: string, make: () => T & Content): OpenDraft<T> {
    const writer = this.session.session.peek()?.userId;
    if (writer !== this.writer) this.forget();
    const content = (this.interrupted.get(place) as (T & Content) | undefined) ?? make();
    this.interrupted.delete(place);
    let released = false;
    const release = () => {
      if (released) return;
      released = true;
      if (this.session.endedBecause.peek() === null) return content.release?.();
      this.writer = writer;
      this.interrupted.set(place, content);
    };
    return { content, release };
  }

  private forget(): void {
    for (const content of this.interrupted.values()) content.release?.();
    this.interrupted.clear();
  }
}
