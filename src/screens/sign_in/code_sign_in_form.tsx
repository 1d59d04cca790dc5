/*
 * Lets a person sign in with a phone number and a code, and hands the finished proof to its
 * parent. A CodeForm keeps the texts, the errors and the pause between requests, while this
 * component connects it to the inputs, the focus and the toasts. Sending a code needs only a valid
 * phone number; submitting needs a stored ticket first and then two valid fields.
 */
import { useRef } from 'preact/hooks';
import { SignIn } from '#account/session/sign_in.ts';
import { fillText } from '#core/text_table.ts';
import { SettingsStore } from '#data/settings_store.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Gap } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers, useRouteListener } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { CodeForm, type CodeProof } from './code_form.ts';
import { LabeledInputField } from './labeled_input_field.tsx';
import { toastIfUnreachable } from './sign_in_flow.tsx';
import { SignInFormLayout } from './sign_in_form_layout.tsx';
import { texts } from './texts.ts';

interface CodeSignInFormProps {
  /**
   * Called only with a proof whose ticket exists and after both fields have passed their checks.
   */
  onSubmit: (proof: CodeProof) => void;
  /** Switches to signing in with a password. */
  onSwitch: () => void;
}

export function CodeSignInForm({ onSubmit, onSwitch }: CodeSignInFormProps) {
  const settings = useHolder(SettingsStore);
  const signIn = useHolder(SignIn);
  const form = useController(() => new CodeForm(settings, (phone) => signIn.requestCode(phone)));
  // start reads the stored resend time again, so a pause begun by another form also shows here.
  // Until it has run, the seconds are undefined and the control for sending stays hidden.
  useRouteListener({ uncovered: () => form.start() });
  const layers = useLayers();
  const runAction = useRunAction();
  const codeInput = useRef<HTMLInputElement>(null);

  const focusCode = () => codeInput.current?.focus();
  const sendCode = () => {
    // An invalid number shows its error and sends nothing. The code field is not checked, as it is
    // normally still empty now.
    if (!form.phone.validate()) return;
    // Keeps the text exactly as typed, to compare it when the answer arrives. Even an added space
    // counts as a change and leaves the focus where it is.
    const phone = form.phone.text.peek();
    const sent = () => {
      if (form.phone.text.peek() === phone) focusCode(); // otherwise the person is correcting the number
    };
    const failed = (error: unknown) => toastIfUnreachable(layers, error);
    void runAction(() => form.requestCode(), sent, { failed });
  };
  const submit = async () => {
    // Null means that no ticket is stored, or that this form requested the stored one for another
    // number. This is asked before validation, so without a ticket the person sees the toast and
    // not the errors of the fields.
    const proof = await form.proof();
    if (!proof) layers.toast(texts.noTicket);
    else if (form.validate()) onSubmit(proof);
  };

  return (
    <SignInFormLayout onSubmit={submit} switchLabel={texts.passwordTitle} onSwitch={onSwitch}>
      <LabeledInputField
        field={form.phone}
        label={texts.phone}
        labelWidth={80}
        hint={texts.phoneHint}
        keyboard="tel"
        autocomplete="tel-national"
        enterKey="next"
        onSubmit={focusCode}
        clearable
      />
      <Gap size={20} />
      <LabeledInputField
        field={form.code}
        label={texts.code}
        labelWidth={80}
        hint={texts.codeHint}
        keyboard="numeric"
        autocomplete="one-time-code"
        enterKey="done"
        onSubmit={submit}
        inputRef={codeInput as never}
        trailing={<SendCodeControl secondsLeft={form.secondsLeft.value} onPress={sendCode} />}
      />
    </SignInFormLayout>
  );
}

interface SendCodeControlProps {
  /**
   * A number while the pause lasts, null when a code can be requested, undefined while neither is
   * known yet.
   */
  secondsLeft: number | null | undefined;
  onPress: () => void;
}

function SendCodeControl({ secondsLeft, onPress }: SendCodeControlProps) {
  // Showing the button here would offer a request that the stored pause may still forbid.
  if (secondsLeft === undefined) return null;
  // Only the comparison with null separates the two cases; CodeForm turns 0 into null, so the text
  // never counts down to zero.
  if (secondsLeft !== null) {
    return (
      <Text as="span" size="body" weight={400} color={colors.faintText}>
        {fillText(texts.resendIn, { seconds: secondsLeft })}
      </Text>
    );
  }
  return (
    <Pressable onPress={onPress} style={{ padding: '6px 12px' }} keepsFocus>
      <Text as="span" size="medium" weight={600} color={colors.accent}>
        {texts.sendCode}
      </Text>
    </Pressable>
  );
}
