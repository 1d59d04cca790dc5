/*
 * Draws the account and password fields, the unfolding list of remembered accounts and the reveal
 * button of the password, all from one PasswordForm. Typing goes straight into the form's fields,
 * and reading the form's signals here redraws the component. A submit checks both fields before
 * anything leaves through onSubmit, so the parent receives only input that passed. Choosing a
 * remembered account fills both fields and submits by itself when a password was stored with it.
 */
import { useRef } from 'preact/hooks';
import { RememberedAccounts, type StoredAccountEntry } from '#account/session/remembered_accounts.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Gap } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { LabeledInputField } from './labeled_input_field.tsx';
import { PasswordForm } from './password_form.ts';
import { RememberedAccountList } from './remembered_account_list.tsx';
import { SignInFormLayout } from './sign_in_form_layout.tsx';
import { texts } from './texts.ts';

interface PasswordSignInFormProps {
  /**
   * Receives the account as plainNumber returns it and the password exactly as the field holds it.
   */
  onSubmit: (account: string, password: string) => void;
  /** Switches to signing in with a code. */
  onSwitch: () => void;
}

export function PasswordSignInForm({ onSubmit, onSwitch }: PasswordSignInFormProps) {
  const accounts = useHolder(RememberedAccounts);
  const form = useController(() => new PasswordForm(accounts));
  const runAction = useRunAction();
  const listOpen = form.listOpen.value;
  // Without remembered accounts neither the arrow key nor the button can open the list. Forgetting
  // the last entry makes this false, and the form closes the list in the same step.
  const remembers = form.remembered.value.length > 0;
  // Lets the enter key of the account field move on to the password instead of submitting a
  // half-filled form.
  const passwordInput = useRef<HTMLInputElement>(null);

  const submit = () => {
    // validate() runs the check of both fields even when the first fails, so both errors show at
    // once. For example, account 1234 (too short for 5 to 11 digits) with password abc (under 6
    // characters) marks both and sends nothing.
    if (!form.validate()) return;
    const { account, password } = form.proof();
    onSubmit(account, password);
  };
  // The fill resolves to true only if a password was found; then submit() runs at once and still
  // validates. With no stored password the account is filled in, the password field is emptied,
  // and the person has to type it.
  const choose = (entry: StoredAccountEntry) =>
    runAction(
      () => form.fillFromRememberedAccount(entry),
      (complete) => complete && submit(),
    );

  return (
    <SignInFormLayout onSubmit={submit} switchLabel={texts.codeTitle} onSwitch={onSwitch}>
      <LabeledInputField
        field={form.account}
        label={texts.account}
        labelWidth={60}
        hint={texts.accountHint}
        keyboard="tel"
        autocomplete="username"
        enterKey="next"
        onSubmit={() => passwordInput.current?.focus()}
        onArrowDown={remembers ? () => form.toggleRememberedList() : undefined}
        clearable={listOpen ? 'keepsFocus' : true}
        trailing={
          remembers && (
            <Pressable
              tabStop={false}
              label={texts.remembered}
              pressed={listOpen}
              onPress={() => form.toggleRememberedList()}
              style={{ display: 'grid', placeItems: 'center', flex: 'none', width: 44, height: 44 }}
            >
              <Icon
                name="down"
                size={21}
                color={colors.greyText}
                style={{ transform: listOpen ? 'rotate(0.5turn)' : undefined }}
              />
            </Pressable>
          )
        }
      />
      <RememberedAccountList
        open={listOpen}
        entries={form.remembered.value}
        onChoose={choose}
        onForget={(entry) => runAction(() => form.removeRememberedAccount(entry))}
      />
      <Gap size={20} />
      <LabeledInputField
        field={form.password}
        label={texts.password}
        labelWidth={60}
        hint={texts.passwordHint}
        autocomplete="current-password"
        enterKey="done"
        onSubmit={submit}
        inputRef={passwordInput as never}
        hidden
        revealable={!form.holdsRememberedPassword.value}
      />
    </SignInFormLayout>
  );
}
