import type { Events } from '#core/emitter.ts';
import { decodeJsonMap, optionalInt } from '#core/json.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { type AccountRecord, readAccountUserFromMap } from '#data/account_record.ts';
import type { SettingsStore } from '#data/settings_store.ts';
import { readEquippedItems } from '#data/user_profile.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import type { Session } from './follow_session.ts';
import { updateStoredAccountEntry } from './remembered_accounts.ts';
import { SessionRecord } from './session_record.ts';
import { accountRequests as wire } from './wire.ts';

/** What the application itself changes in the own record, ahead of the next answer. */
type AccountChanges = Partial<
  Pick<AccountRecord, 'avatarUrl' | 'displayName' | 'followingCount' | 'equipped' | 'vip' | 'masked'>
>;

/** The signed-in person as others see them, and what only they are told. */
export class AccountStateStore {
  private readonly record: SessionRecord<AccountRecord>;
  private extras: Promise<void> | undefined;

  readonly accountRecord: ReadonlySignal<AccountRecord | null>;

  constructor(
    private readonly session: Session,
    private readonly gateway: Pick<Gateway, 'request'>,
    settings: Pick<SettingsStore, 'changeTexts'>,
    restored?: Events,
  ) {
    const onLoaded = (account: AccountRecord) => {
      updateStoredAccountEntry(settings, account).catch(() => {});
      this.extras = this.reloadUserExtras().catch(() => {}); // the record has them too, if older ones
    };
    this.record = new SessionRecord(session, gateway, {
      path: wire.accountPath,
      read: readAccountUserFromMap,
      needed: true,
      restored,
      onLoaded,
    });
    this.accountRecord = this.record.value;
  }

  /** The id of the signed-in person, known before the record is here. */
  get userId(): string | null {
    return this.session.userId;
  }

  /** Asks for the own record again. A failure leaves it as it is. */
  async refreshCurrentUser(): Promise<void> {
    await this.record.refresh();
    await this.extras;
  }

  /** Asks only for what the person wears: after a visit to the shop. */
  async reloadUserExtras(): Promise<void> {
    const { signedIn } = this.record;
    if (!signedIn) return;
    const call = { path: wire.equippedPath, signal: signedIn.signal };
    const equipped = await ask(this.gateway, call, readEquippedItems);
    if (signedIn.current) this.change({ equipped });
  }

  /** Asks whether the person is a member now: after a visit to the page where one becomes it. */
  async refreshAccountFlag(): Promise<void> {
    const { signedIn } = this.record;
    if (!signedIn) return;
    const call = { path: wire.membershipPath, signal: signedIn.signal };
    const vip = await ask(this.gateway, call, readCountFlag).catch(() => null); // it stays as it was
    if (signedIn.current && vip !== null) this.change({ vip });
  }

  /** Does nothing while there is no record. */
  change(changes: AccountChanges): void {
    this.record.update((account) => ({ ...account, ...changes }));
  }

  /** After following someone, or no longer. */
  countFollowing(by: number): void {
    const count = this.accountRecord.peek()?.followingCount;
    if (count != null) this.change({ followingCount: Math.max(0, count + by) });
  }

  release(): void {
    this.record.release();
  }
}

/** The service counts the days that are left. */
function readCountFlag(value: unknown): boolean {
  return (optionalInt(decodeJsonMap(value), wire.daysLeft) ?? 0) >= 1;
}
