import { Emitter, type Events } from '#core/emitter.ts';
import { decodeJsonMap, optionalInt } from '#core/json.ts';
import type { UserId } from '#data/ids.ts';
import { type AccountRecord, readAccountUserFromMap } from '#data/people/account_record.ts';
import { readEquippedItems } from '#data/people/user_profile.ts';
import type { SettingsStore } from '#data/settings_store.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import type { Session } from './session/follow_session.ts';
import { updateStoredAccountEntry } from './session/remembered_accounts.ts';
import { SessionRecord } from './session/session_record.ts';
import { accountRequests as wire } from './wire.ts';

/** After this time others may have followed the person. */
const FRESH_MS = 30_000;

/** Fields that the application changes itself, ahead of the next answer. */
type AccountChanges = Partial<
  Pick<AccountRecord, 'avatarUrl' | 'displayName' | 'followingCount' | 'equipped' | 'vip' | 'masked'>
>;

/** The signed-in person's own account: their profile, and data that only they see. */
export class AccountStateStore extends SessionRecord<AccountRecord> {
  private readonly loadedEmitter = this.scope.own(new Emitter());
  private extras: Promise<void> | undefined;

  /** Emits when the service has answered with the account. It is asked until it does. */
  readonly loaded: Events = this.loadedEmitter;
  readonly accountRecord = this.value;

  constructor(
    private readonly session: Session,
    gateway: Gateway,
    private readonly settings: Pick<SettingsStore, 'changeTexts'>,
    restored?: Events,
  ) {
    const options = { needed: true, restored, freshMs: FRESH_MS };
    super(session, gateway, { path: wire.accountPath, read: readAccountUserFromMap, ...options });
  }

  /** The signed-in person's id, known before the record is loaded. */
  get userId(): UserId | null {
    return this.session.userId;
  }

  /** Reloads the account. On failure the last record stays. */
  async refreshCurrentUser(): Promise<void> {
    await this.refresh();
    await this.extras;
  }

  /** Reloads what the person wears. */
  async reloadUserExtras(): Promise<void> {
    const { signedIn } = this;
    if (!signedIn) return;
    const call = { path: wire.equippedPath, signal: signedIn.signal };
    const equipped = await ask(this.gateway, call, readEquippedItems);
    if (signedIn.current) this.change({ equipped });
  }

  /** Reloads the membership, after a visit to the page that sells it. */
  async refreshAccountFlag(): Promise<void> {
    const { signedIn } = this;
    if (!signedIn) return;
    const call = { path: wire.membershipPath, signal: signedIn.signal };
    const vip = await ask(this.gateway, call, readCountFlag).catch(() => null); // the last value stays
    if (signedIn.current && vip !== null) this.change({ vip });
  }

  /** Changes the record; ignored without one. */
  change(changes: AccountChanges): void {
    this.update((account) => ({ ...account, ...changes }));
  }

  /** Adjusts the number of followed people after a follow or unfollow. */
  countFollowing(by: number): void {
    const count = this.accountRecord.peek()?.followingCount;
    if (count != null) this.change({ followingCount: Math.max(0, count + by) });
  }

  protected override arrived(account: AccountRecord): void {
    updateStoredAccountEntry(this.settings, account).catch(() => {});
    this.extras = this.reloadUserExtras().catch(() => {}); // the record includes them, perhaps outdated
    this.loadedEmitter.emit();
  }
}

/** Reads the membership, which the service sends as the number of days left. */
function readCountFlag(value: unknown): boolean {
  return (optionalInt(decodeJsonMap(value), wire.daysLeft) ?? 0) >= 1;
}
