import type { RememberedAccounts, StoredAccountEntry } from '#account/session/remembered_accounts.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { CheckedField, plainNumber } from './checked_field.ts';
import { texts } from './texts.ts';

const MIN_PASSWORD_LENGTH = 6;

/** The form to sign in with an account and a password, typed or remembered on this device. */
export class PasswordForm {
  private readonly scope = new Scope();

  readonly account = new CheckedField((text) =>
    /^\d{5,11}$/.test(plainNumber(text)) ? null : texts.accountError,
  );
  readonly password = new CheckedField((text) =>
    text.length >= MIN_PASSWORD_LENGTH ? null : texts.passwordError,
  );
  private readonly rememberedPassword = this.scope.own(new ValueHolder(false));
  /** The password is a remembered one, or was made from it. Others who use the device must not read it. */
  readonly holdsRememberedPassword: ReadonlySignal<boolean> = this.rememberedPassword;
  readonly remembered = this.scope.own(new ValueHolder<readonly StoredAccountEntry[]>([]));
  readonly listOpen = this.scope.own(new ValueHolder(false));

  constructor(private readonly accounts: Pick<RememberedAccounts, 'all' | 'passwordOf' | 'forget'>) {
    this.scope.own(
      this.password.text.subscribe((text) => {
        if (text === '') this.rememberedPassword.value = false;
      }),
    );
  }

  start(): void {
    this.accounts.all().then((entries) => {
      this.remembered.value = entries;
    }, console.warn);
  }

  /** Shows the errors of both fields. */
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

  /** Fills in a remembered account. Returns true when nothing is left to type. */
  async fillFromRememberedAccount(entry: StoredAccountEntry): Promise<boolean> {
    const password = (await this.accounts.passwordOf(entry)) ?? '';
    this.listOpen.value = false;
    this.account.fill(entry.account);
    this.password.fill(password);
    this.rememberedPassword.value = password !== '';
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
