import { decodeJsonMap, requiredText } from '#core/json.ts';
import { textTable } from '#core/text_table.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import type { SecretStorage } from '#platform/platform.ts';

/** Who is signed in, and the token that proves it. */
export interface PersistedSession {
  readonly userId: UserId;
  readonly token: string;
}

const wire = textTable({ secret: 'session', reason: 'session_end', userId: 'user', token: 'token' });

/** Whether the device has a stored session. */
export const keepsSession = (secrets: Pick<SecretStorage, 'has'>): boolean => secrets.has(wire.secret);

function readPersistedSession(value: unknown): PersistedSession {
  const map = decodeJsonMap(value);
  return { userId: requiredText(map, wire.userId), token: requiredText(map, wire.token) };
}

/**
 * The session of the whole application. It is stored among the secrets, never in the settings, and the stored
 * copy always follows this one.
 */
export class AppSessionNotifier {
  private readonly sessionHolder = new ValueHolder<PersistedSession | null>(null);

  private readonly endedBecauseHolder = new ValueHolder<string | null>(null);

  private newcomer = false;

  readonly session: ReadonlySignal<PersistedSession | null> = this.sessionHolder;
  /** The service's reason for ending the last session. Cleared at the next sign-in or sign-out. */
  readonly endedBecause: ReadonlySignal<string | null> = this.endedBecauseHolder;

  constructor(
    private readonly secrets: SecretStorage,
    /** Called after every change, with the previous person's id; null at the start. */
    private readonly onIdentity: (userId: UserId | null, before: UserId | null) => void = () => {},
  ) {
    secrets.changedElsewhere?.listen((name) => {
      if (name === wire.secret) this.followOtherWindow().catch(() => {}); // the service ends the session later
    });
  }

  /** Whether somebody is signed in: the session has a user id and a token. */
  get hasBothTexts(): boolean {
    const session = this.sessionHolder.value;
    return Boolean(session?.userId && session.token);
  }

  /** The signed-in person's id; null when signed out. */
  get userId(): UserId | null {
    return this.hasBothTexts ? (this.sessionHolder.value?.userId ?? null) : null;
  }

  /** The account was created by this sign-in, and the welcome has not been shown. */
  get isNewcomer(): boolean {
    return this.newcomer;
  }

  /** The welcome has been shown. */
  welcome(): void {
    this.newcomer = false;
  }

  /**
   * Signs in, or out with null. Fails without any change when the session cannot be stored: a sign-out that
   * came back after a restart would be worse.
   */
  async installSession(next: PersistedSession | null, { newcomer = false } = {}): Promise<void> {
    this.endedBecauseHolder.value = null;
    if (next === this.sessionHolder.peek()) return;
    if (this.secrets.has(wire.reason)) await this.secrets.write(wire.reason, null);
    await this.secrets.write(
      wire.secret,
      next && JSON.stringify({ [wire.userId]: next.userId, [wire.token]: next.token }),
    );
    this.newcomer = newcomer;
    this.hold(next);
  }

  /**
   * Ends the session whose token the service no longer accepts. A person who has signed in since then stays,
   * also when they did so in another window of this device.
   */
  async endSessionOf(token: string, reason: string): Promise<void> {
    const isHeld = () => this.sessionHolder.peek()?.token === token;
    if (!isHeld()) return;
    const stored = await this.readStored().catch(() => null);
    if (!isHeld()) return;
    if (stored && stored.token !== token) return this.hold(stored);
    // It also ends on a device that cannot store that: the service refuses the token after a restart, too.
    await this.secrets.write(wire.reason, reason).catch(() => {}); // for the other windows
    await this.secrets.write(wire.secret, null).catch(() => {});
    if (!isHeld()) return; // the person has signed out
    this.newcomer = false;
    this.hold(null, reason);
  }

  /** Restores the session of the last run. If that fails for any reason, the application starts signed out. */
  async restoreSession(): Promise<void> {
    if (!keepsSession(this.secrets)) return;
    try {
      const stored = await this.readStored();
      if (stored) this.hold(stored);
    } catch {
      this.sessionHolder.value = null;
    }
  }

  /** Takes over a sign-in or sign-out of another window, or the end of the session that it has noticed. */
  private async followOtherWindow(): Promise<void> {
    const stored = await this.readStored();
    const reason = stored ? null : await this.secrets.read(wire.reason);
    if (stored?.token === this.sessionHolder.peek()?.token) return;
    this.newcomer = false;
    this.hold(stored, reason);
  }

  private async readStored(): Promise<PersistedSession | null> {
    const stored = await this.secrets.read(wire.secret);
    return stored === null ? null : readPersistedSession(stored);
  }

  private hold(session: PersistedSession | null, endedBecause: string | null = null): void {
    const before = this.sessionHolder.peek()?.userId ?? null;
    this.endedBecauseHolder.value = endedBecause; // first: what ends with the session may ask why
    this.sessionHolder.value = session;
    this.onIdentity(session?.userId ?? null, before);
  }
}
