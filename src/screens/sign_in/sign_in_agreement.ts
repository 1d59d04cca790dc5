import { ValueHolder } from '#core/value_holder.ts';

/** What a person accepts before signing in. Once accepted it stays so until the application is closed. */
export class SignInAgreement {
  readonly accepted = new ValueHolder(false);
}
