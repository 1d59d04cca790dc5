import { decodeJsonMap, requiredText } from '#core/json.ts';
import { textTable } from '#core/text_table.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { SecretStorage } from '#platform/platform.ts';

/** Who is signed in, and the token that proves it. */
export interface PersistedSession {
  readonly userId: string;
  readonly token: string;
}

const wire = textTable({ secret: 'session', userId: 'user', token: 'token' });

/** Somebody has signed in on this device and stayed. */
export const keepsSession = (secrets: Pick<SecretStorage, 'has'>): boolean => secrets.has(wire.secret);

function readPersistedSession(value: unknown): PersistedSession {
  const map = decodeJsonMap(value);
  return { userId: requiredText(map, wire.userId), token: requiredText(map, wire.token) };
}

/**
 * The signed-in session of the whole application. It is kept among the secrets, never the settings,
 * and the stored one always follows the one held here.
 */
export class AppSessionNotifier {
  private readonly holder = new ValueHolder<PersistedSession | null>(null);

  private readonly reason = new ValueHolder<string | null>(null);

  private newcomer = false;

  readonly session: ReadonlySignal<PersistedSession | null> = this.holder;
  /** Why the service ended the last session, in its words. Forgotten when someone signs in or out. */
  readonly endedBecause: ReadonlySignal<string | null> = this.reason;

  constructor(
    private readonly secrets: SecretStorage,
    /** Told after every change, also of who was here before: nobody at the start. */
    private readonly onIdentity: (userId: string | null, before: string | null) => void = () => {},
  ) {}

  /** Someone is signed in: a session with both its texts. */
  get hasBothTexts(): boolean {
    const session = this.holder.value;
    return Boolean(session?.userId && session.token);
  }

  /** The id of the signed-in person; none while signed out. */
  get userId(): string | null {
    return this.hasBothTexts ? (this.holder.value?.userId ?? null) : null;
  }

  /** The account began with this sign-in, and the person has not been welcomed. */
  get isNewcomer(): boolean {
    return this.newcomer;
  }

  /** They have seen what newcomers are shown. */
  welcome(): void {
    this.newcomer = false;
  }

  /**
   * Signs in, or out with null. When the session cannot be kept, it does not begin: a sign-out that
   * came back after a restart would be worse than one that fails now.
   */
  async installSession(next: PersistedSession | null, { newcomer = false } = {}): Promise<void> {
    this.reason.value = null;
    if (next === this.holder.peek()) return;
    await this.secrets.write(
      wire.secret,
      next && JSON.stringify({ [wire.userId]: next.userId, [wire.token]: next.token }),
    );
    this.newcomer = newcomer;
    this.hold(next);
  }

  /**
   * The service no longer accepts this token. By now another person may have signed in: they stay. Those
   * who did so in another window of this device are signed in here as well.
   */
  async endSessionOf(token: string, reason: string): Promise<void> {
    const isHeld = () => this.holder.peek()?.token === token;
    if (!isHeld()) return;
    const stored = await this.readStored().catch(() => null);
    if (!isHeld()) return;
    if (stored && stored.token !== token) return this.hold(stored);
    await this.secrets.write(wire.secret, null);
    if (!isHeld()) return; // they have signed out themselves
    this.newcomer = false;
    this.hold(null);
    this.reason.value = reason;
  }

  /** Takes up the session of the last run. Whatever is wrong with it, the application starts, signed out. */
  async restoreSession(): Promise<void> {
    if (!keepsSession(this.secrets)) return;
    try {
      const stored = await this.readStored();
      if (stored) this.hold(stored);
    } catch {
      this.holder.value = null;
    }
  }

  private async readStored(): Promise<PersistedSession | null> {
    const stored = await this.secrets.read(wire.secret);
    return stored === null ? null : readPersistedSession(stored);
  }

  private hold(session: PersistedSession | null): void {
    const before = this.holder.peek()?.userId ?? null;
    this.reason.value = null;
    this.holder.value = session;
    this.onIdentity(session?.userId ?? null, before);
  }
}
