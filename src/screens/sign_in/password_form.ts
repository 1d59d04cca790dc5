import type { RememberedAccounts, StoredAccountEntry } from '#account/remembered_accounts.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { CheckedField, plainNumber } from './checked_field.ts';
import { texts } from './texts.ts';

const SHORTEST_PASSWORD = 6;

/** An account and its password, typed or chosen from those that signed in on this device before. */
export class PasswordForm {
  private readonly scope = new Scope();

  readonly account = new CheckedField((text) =>
    /^\d{5,11}$/.test(plainNumber(text)) ? null : texts.accountError,
  );
  readonly password = new CheckedField((text) =>
    text.length >= SHORTEST_PASSWORD ? null : texts.passwordError,
  );
  readonly remembered = this.scope.own(new ValueHolder<readonly StoredAccountEntry[]>([]));
  readonly listOpen = this.scope.own(new ValueHolder(false));

  constructor(private readonly accounts: Pick<RememberedAccounts, 'all' | 'passwordOf' | 'forget'>) {}

  start(): void {
    this.accounts.all().then((entries) => {
      this.remembered.value = entries;
    }, console.warn);
  }

  /** Both fields are told what is wrong with them. */
  validate(): boolean {
    const account = this.account.validate();
    return this.password.validate() && account;
  }

  proof(): { account: string; password: string } {
    return { account: plainNumber(this.account.text.peek()), password: this.password.text.peek() };
  }

  toggleRememberedList(): void {
    this.listOpen.update((open) => !open);
  }

  /** True when nothing is left to type. */
  async fillFromRememberedAccount(entry: StoredAccountEntry): Promise<boolean> {
    const password = (await this.accounts.passwordOf(entry)) ?? '';
    this.listOpen.value = false;
    this.account.fill(entry.account);
    this.password.fill(password);
    return password !== '';
  }

  async removeRememberedAccount(entry: StoredAccountEntry): Promise<void> {
    this.remembered.value = await this.accounts.forget(entry);
    if (this.remembered.peek().length === 0) this.listOpen.value = false;
  }

  release(): void {
    this.scope.release();
  }
}
