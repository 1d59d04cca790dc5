/*
 * Shows the page for signing in with a code: a scene on top, then a notice or hint, the code form
 * and the agreement line. The page component sets up the sign-in holders, and the panel below them
 * takes the flow from that scope. A submitted proof goes to the flow, which asks for the agreement
 * if the checkbox is still empty. The scene and the agreement line are wrapped in RenderLater,
 * while the form is not.
 */
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { RouteName } from '#data/route_name.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Gap, Spacer } from '#ui_kit/frame/layout.tsx';
import { RenderLater } from '#ui_kit/frame/render_later.tsx';
import { scaleByShorterSide } from '#ui_kit/frame/screen_metrics.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { usePageTitle } from '#ui_kit/layers/use_layers.ts';
import { CodeSignInForm } from './code_sign_in_form.tsx';
import { DuskScene } from './dusk_scene.tsx';
import { useSignInFlow } from './sign_in_flow.tsx';
import { SignInHolders } from './sign_in_holders.tsx';
import './sign_in_page.css';
import { TermsAgreementLine } from './terms_agreement_line.tsx';
import { texts } from './texts.ts';

/** The first page while nobody is signed in: sign in with a phone number and a code. */
export function QuickSignInPage() {
  usePageTitle(texts.signIn);
  return (
    <SignInHolders>
      <div class="sign-in-page quick">
        <div class="sign-in-content">
          <div class="sign-in-scene">
            <RenderLater>
              <DuskScene />
            </RenderLater>
          </div>
          <QuickSignInPanel />
        </div>
      </div>
    </SignInHolders>
  );
}

/**
 * Has to be a component of its own: useSignInFlow looks up SignIn in the nearest scope, and
 * SignInHolders provides it only to its children. Called in QuickSignInPage itself, the hook would
 * search the outer scope.
 */
function QuickSignInPanel() {
  const flow = useSignInFlow();
  const navigation = useNavigation();
  // While this holds a reason, the notice replaces the ordinary hint, and its alert role makes
  // screen readers announce it.
  const { endedBecause } = useHolder(AppSessionNotifier);
  return (
    <main class="sign-in-panel">
      <Gap size={scaleByShorterSide(36)} />
      {endedBecause.value ? (
        <p class="sign-in-notice" role="alert">
          <Icon name="info" size={16} />
          {endedBecause}
        </p>
      ) : (
        <p class="sign-in-hint">{texts.hint}</p>
      )}
      <Gap size={scaleByShorterSide(20)} />
      <CodeSignInForm
        onSubmit={(proof) => flow.signInWithCodeFlow(proof)}
        onSwitch={() => navigation.push(RouteName.otherSignIn)}
      />
      <Spacer />
      <RenderLater>
        <TermsAgreementLine withCheckbox />
      </RenderLater>
    </main>
  );
}
