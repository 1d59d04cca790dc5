import { computed, untracked } from '@preact/signals-core';
import type { AccountStateStore } from '#account/account_state_store.ts';
import type { WalletStore } from '#account/coins/wallet_store.ts';
import { changeNameWithCard } from '#account/people/change_name.ts';
import { checkShortText } from '#account/people/check_short_text.ts';
import { decodeJsonMap } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { type OwnedItem, readOwnedItem } from '#data/gifts/owned_item.ts';
import { ask, askOnce, type Gateway, GatewayError, isRefusal } from '#net/gateway.ts';
import { nameWire as wire } from './wire.ts';

/** Error code of the service when a change costs a card. */
const CARD_NEEDED = 19419;

/** Edits the signed-in person's name. */
export class NameEditor {
  private readonly scope = new Scope();
  private readonly cardHolder = new ValueHolder<OwnedItem | null | undefined>(undefined);
  private readonly noticeHolder = new ValueHolder<string | null>(null);

  /** A change may have arrived whose answer was lost. */
  private readonly unsure = new ValueHolder(false);
  private readonly stopFollowing: () => void;

  /** The text in the field: the present name, until the person changes it. */
  readonly name = new ValueHolder('');
  /** Whether the text is a valid name and may differ from the current one. */
  readonly changed: ReadonlySignal<boolean> = computed(
    () =>
      this.problem === null &&
      (this.written !== this.account.accountRecord.value?.displayName || this.unsure.value),
  );
  /** The person's cards for changing the name: null for none, undefined until they are loaded. */
  readonly card: ReadonlySignal<OwnedItem | null | undefined> = this.cardHolder;
  /** The service's explanation why a change costs a card; null until it was given. */
  readonly notice: ReadonlySignal<string | null> = this.noticeHolder;

  constructor(
    private readonly gateway: Gateway,
    private readonly account: Pick<
      AccountStateStore,
      'accountRecord' | 'userId' | 'change' | 'refreshCurrentUser' | 'refreshIfStale'
    >,
    private readonly wallet: Pick<WalletStore, 'payOnce'>,
  ) {
    for (const holder of [this.unsure, this.name, this.cardHolder, this.noticeHolder]) this.scope.own(holder);
    let present = '';
    this.stopFollowing = this.scope.own(
      account.accountRecord.subscribe((record) => {
        if (this.name.peek() !== present) return; // the person has changed it
        present = record?.displayName ?? '';
        this.name.value = present;
      }),
    );
  }

  /** Loads the cards at every look: the person may have got some on the page that explains how. */
  refreshIfStale(): void {
    untracked(() => void this.reloadHeldOffer());
    void this.account.refreshIfStale();
  }

  /** Why the name is invalid, as a text for the person; null when it is valid. */
  get problem(): string | null {
    return checkShortText(this.name.value);
  }

  /** Loads the person's cards. A failure keeps the known ones. */
  async reloadHeldOffer(): Promise<void> {
    const read = (data: unknown) => {
      const card = decodeJsonMap(data)[wire.card];
      const held = card == null ? null : readOwnedItem(card);
      return held && held.count > 0 ? held : null;
    };
    const params = { [wire.cardUse]: wire.renaming };
    const call = { path: wire.cardPath, params, signal: this.scope.signal };
    const card = await ask(this.gateway, call, read).catch(() => this.cardHolder.peek());
    this.cardHolder.value = card;
  }

  /** Returns false when the change costs a card; `notice` then says why. Fails when the name is refused. */
  async changeNameFree(): Promise<boolean> {
    const { written: name, problem } = this;
    if (problem !== null) throw new Error(problem);
    this.scope.drop(this.stopFollowing); // from now on, also the old name is one that the person has chosen
    if (this.unsure.peek()) {
      await this.findOutcome();
      if (!this.changed.peek()) return true;
    }
    const params = { [wire.nameKind]: 0, [wire.name]: name };
    try {
      await askOnce(this.gateway, { path: wire.changePath, params, changes: ['name'] });
    } catch (error) {
      if (!isRefusal(error)) this.findOutcome().catch(() => {});
      if (!(error instanceof GatewayError) || error.code !== CARD_NEEDED) throw error;
      // An earlier try may have used the free change, with its answer lost.
      await this.account.refreshCurrentUser().catch(() => {});
      if (this.account.accountRecord.peek()?.displayName === name) return true;
      if (!this.cardHolder.peek()) await this.reloadHeldOffer(); // the first try may have failed or still run
      this.noticeHolder.value = error.message;
      return false;
    }
    // Who has left the page may have changed the name again, or signed out.
    if (this.scope.released) this.account.refreshCurrentUser().catch(() => {});
    else this.account.change({ displayName: name });
    return true;
  }

  /** Changes the name with one of the cards. */
  async changeNamePaid(card: OwnedItem): Promise<void> {
    const { gateway, account, wallet } = this;
    const { signal } = this.scope;
    await changeNameWithCard({ gateway, account, wallet, signal }, card, this.written);
  }

  release(): void {
    this.scope.release();
  }

  /** Finds out whether a change has arrived whose answer was lost. Until then the old name can be saved, too. */
  private async findOutcome(): Promise<void> {
    this.unsure.value = true;
    await this.account.refreshCurrentUser();
    this.unsure.value = false;
  }

  private get written(): string {
    return this.name.value.trim();
  }
}
