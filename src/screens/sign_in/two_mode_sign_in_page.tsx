/*
 * Shows the sign-in page that starts with a password and can switch to a code. One mode value
 * picks the form, the page title and the visible heading, so these cannot disagree. Both forms
 * submit to the same flow, which lives above them and outlasts a switch. The outer component
 * supplies the holders and the frame, and the inner one uses them.
 */
import { useState } from 'preact/hooks';
import { Gap, Spacer } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { useLayer, usePageTitle } from '#ui_kit/layers/use_layers.ts';
import { CodeSignInForm } from './code_sign_in_form.tsx';
import { HangingLantern } from './hanging_lantern.tsx';
import { PasswordSignInForm } from './password_sign_in_form.tsx';
import { useSignInFlow } from './sign_in_flow.tsx';
import { SignInHolders } from './sign_in_holders.tsx';
import './sign_in_page.css';
import { TermsAgreementLine } from './terms_agreement_line.tsx';
import { texts } from './texts.ts';

type SignInMode = 'password' | 'code';

/**
 * The Record type demands a title for each mode. The key order also sets the order of the
 * headings, password before code.
 */
const titles: Record<SignInMode, string> = { password: texts.passwordTitle, code: texts.codeTitle };

/** Sign in with a password, or switch to a code. */
export function TwoModeSignInPage() {
  const layer = useLayer();
  return (
    <SignInHolders>
      <PageFrame transparent scrolls={false} onBack={() => layer.close()}>
        <div class="sign-in-page">
          <TwoModes />
        </div>
      </PageFrame>
    </SignInHolders>
  );
}

/**
 * Separate from the page because useSignInFlow needs the scope that SignInHolders provides to its
 * children.
 */
function TwoModes() {
  // Switching removes one form and mounts the other, so text typed into the password form is gone
  // after going to the code and back.
  const [mode, setMode] = useState<SignInMode>('password');
  const flow = useSignInFlow();
  usePageTitle(titles[mode]);
  return (
    <div class="sign-in-content sign-in-two-modes">
      <HangingLantern />
      <SignInTitle mode={mode} />
      <Gap size={52} />
      {mode === 'password' ? (
        <PasswordSignInForm
          onSubmit={(account, password) => flow.signInWithPasswordFlow(account, password)}
          onSwitch={() => setMode('code')}
        />
      ) : (
        <CodeSignInForm
          onSubmit={(proof) => flow.signInWithCodeFlow(proof)}
          onSwitch={() => setMode('password')}
        />
      )}
      <Spacer />
      <TermsAgreementLine withCheckbox />
    </div>
  );
}

/** The two titles stand side by side, and each slides in from its own side. */
function SignInTitle({ mode }: { mode: SignInMode }) {
  // Both headings stay in the document so that the styles can move them; aria-hidden leaves only
  // the current one to screen readers. The mode name doubles as a class name, so renaming a mode
  // also affects the stylesheet.
  return (
    <div class="sign-in-titles">
      {(Object.keys(titles) as SignInMode[]).map((one) => (
        <div key={one} class={`sign-in-title ${one}`} aria-hidden={one !== mode}>
          <h2>{titles[one]}</h2>
          <p>{texts.subtitle}</p>
        </div>
      ))}
    </div>
  );
}
