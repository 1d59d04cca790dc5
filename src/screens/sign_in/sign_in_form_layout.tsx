/*
 * Stacks the given fields above the sign-in button and the button for the other way to sign in.
 * Both forms of sign-in can share it, because it knows nothing about the fields.
 */
import type { ComponentChildren } from 'preact';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { PlainActionButton } from '#ui_kit/feedback/confirm_dialog.tsx';
import { Column, Gap } from '#ui_kit/frame/layout.tsx';
import { computeDialogWidth, scaleByShorterSide } from '#ui_kit/frame/screen_metrics.ts';
import { texts } from './texts.ts';

interface SignInFormLayoutProps {
  /**
   * Called on each press without any check here; validating the fields is up to the form.
   */
  onSubmit: () => void;
  /** The button that switches to the other way to sign in. */
  switchLabel: string;
  onSwitch: () => void;
  /** The input fields. */
  children: ComponentChildren;
}

export function SignInFormLayout({ onSubmit, switchLabel, onSwitch, children }: SignInFormLayoutProps) {
  return (
    <Column width={computeDialogWidth()}>
      {children}
      <Gap size={scaleByShorterSide(50)} />
      <PrimaryButton label={texts.signIn} width="100%" onPress={onSubmit} />
      <Gap size={15} />
      <PlainActionButton label={switchLabel} onTap={onSwitch} />
    </Column>
  );
}
