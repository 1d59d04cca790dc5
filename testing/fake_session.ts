import type { PersistedSession } from '#account/session/app_session.ts';
import { ValueHolder } from '#core/value_holder.ts';

/** Signs people in and out at once, for stores that follow the session. */
export class FakeSession {
  readonly session = new ValueHolder<PersistedSession | null>(null);

  constructor(userId?: string) {
    if (userId) this.signIn(userId);
  }

  get userId(): string | null {
    return this.session.value?.userId ?? null;
  }

  signIn(userId: string): void {
    this.session.value = { userId, token: `token of ${userId}` };
  }

  signOut(): void {
    this.session.value = null;
  }
}
