import { ValueHolder } from '#core/value_holder.ts';

/** Whether the person has accepted the terms. Kept until the application closes. */
export class SignInAgreement {
  readonly accepted = new ValueHolder(false);
}
