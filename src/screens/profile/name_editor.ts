import { computed } from '@preact/signals-core';
import type { AccountStateStore } from '#account/account_state_store.ts';
import { changeNameWithCard, reloadUncertainName } from '#account/change_name.ts';
import { checkShortText } from '#account/check_short_text.ts';
import { decodeJsonMap } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { type OwnedItem, readOwnedItem } from '#data/owned_item.ts';
import { ask, askOnce, type Gateway, GatewayError } from '#net/gateway.ts';
import { nameWire as wire } from './wire.ts';

/** The service's answer when a change costs a card. */
const CARD_NEEDED = 19419;

/** The signed-in person's name while they write another one. */
export class NameEditor {
  private readonly scope = new Scope();
  private readonly held = new ValueHolder<OwnedItem | null | undefined>(undefined);
  private readonly told = new ValueHolder<string | null>(null);

  readonly name: ValueHolder<string>;
  /** What was written can be taken, and is another name. */
  readonly changed: ReadonlySignal<boolean> = computed(
    () => this.problem === null && this.written !== this.account.accountRecord.value?.displayName,
  );
  /** The person's cards for a change of name, one kind of them: null for none, undefined while nobody knows. */
  readonly card: ReadonlySignal<OwnedItem | null | undefined> = this.held;
  /** Why a change costs a card, in the service's words, once it has said so. */
  readonly notice: ReadonlySignal<string | null> = this.told;

  constructor(
    private readonly gateway: Pick<Gateway, 'request'>,
    private readonly account: Pick<
      AccountStateStore,
      'accountRecord' | 'userId' | 'change' | 'refreshCurrentUser'
    >,
  ) {
    this.name = new ValueHolder(account.accountRecord.peek()?.displayName ?? '');
    for (const holder of [this.name, this.held, this.told]) this.scope.own(holder);
  }

  start(): void {
    void this.reloadHeldOffer();
  }

  /** Why the name cannot be taken, in words for the person. */
  get problem(): string | null {
    return checkShortText(this.name.value);
  }

  /** A failure leaves what is known of the cards. */
  async reloadHeldOffer(): Promise<void> {
    const read = (data: unknown) => {
      const card = decodeJsonMap(data)[wire.card];
      const held = card == null ? null : readOwnedItem(card);
      return held && held.count > 0 ? held : null;
    };
    const card = await ask(this.gateway, { path: wire.cardPath, signal: this.scope.signal }, read).catch(() =>
      this.held.peek(),
    );
    this.held.value = card;
  }

  /** False when it costs a card: `notice` tells why. Fails when the name cannot be taken. */
  async changeNameFree(): Promise<boolean> {
    const { written: name, problem } = this;
    if (problem !== null) throw new Error(problem);
    const params = { [wire.nameKind]: 0, [wire.name]: name };
    try {
      await askOnce(this.gateway, { path: wire.changePath, params });
    } catch (error) {
      reloadUncertainName(this.account, error);
      if (!(error instanceof GatewayError) || error.code !== CARD_NEEDED) throw error;
      if (!this.held.peek()) await this.reloadHeldOffer(); // the first try may have failed, or still run
      this.told.value = error.message;
      return false;
    }
    this.account.change({ displayName: name });
    return true;
  }

  /** Uses one of the cards. */
  changeNamePaid(card: OwnedItem): Promise<void> {
    return changeNameWithCard(this.gateway, this.account, card, this.written);
  }

  release(): void {
    this.scope.release();
  }

  private get written(): string {
    return this.name.value.trim();
  }
}
