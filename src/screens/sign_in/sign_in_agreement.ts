import { ValueHolder } from '#core/value_holder.ts';
import type { AppConfig } from '#data/app_config.ts';

/** What a person accepts before signing in. Once accepted it stays so until the application is closed. */
export class SignInAgreement {
  readonly accepted = new ValueHolder(false);

  constructor(readonly addresses: AppConfig['agreements']) {}
}
