/*
 * Runs a sign-in from the consent question to the stored settings, for a code, a password or a
 * session to restore. All three go through signInBy, which differs only in the request it is
 * given. Errors come back to handleSignInFailure, which may open a dialog that starts another
 * round through signInBy. The accepted agreement is shared with the checkbox of
 * TermsAgreementLine, so an answer given in either place counts for both.
 */
import { useMemo } from 'preact/hooks';
import type { PersistedSession } from '#account/session/app_session.ts';
import { readSessionNotice, type SessionNotice, SignIn } from '#account/session/sign_in.ts';
import { RouteName } from '#data/route_name.ts';
import { SettingKey, SettingsStore } from '#data/settings_store.ts';
import { GatewayError } from '#net/gateway.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { type RunAction, useRunAction } from '#ui_kit/feedback/run_action.ts';
import { useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import type { CodeProof } from './code_form.ts';
import { SignInAgreement } from './sign_in_agreement.ts';
import { TermsAgreementLine } from './terms_agreement_line.tsx';
import { texts } from './texts.ts';

/**
 * The narrow Pick types list what the flow touches: it writes settings but does not read them, and
 * uses layers only for dialogs and toasts.
 */
interface SignInServices {
  readonly signIn: SignIn;
  readonly agreement: SignInAgreement;
  readonly settings: Pick<SettingsStore, 'write'>;
  readonly navigation: Pick<Navigation, 'prepare'>;
  readonly layers: Pick<LayerStack, 'dialog' | 'toast'>;
  readonly run: RunAction;
}

/**
 * Signs in from a filled form: asks for the agreement, sends the request and handles its errors, while the form
 * keeps its content. The application continues by itself once someone is signed in.
 */
class SignInFlow {
  constructor(private readonly services: SignInServices) {}

  signInWithCodeFlow({ phone, code, ticket }: CodeProof): Promise<void> {
    return this.signInBy((here) => this.services.signIn.signInWithCode(phone, code, ticket, here));
  }

  signInWithPasswordFlow(account: string, password: string): Promise<void> {
    return this.signInBy((here) => this.services.signIn.signInWithPassword(account, password, here));
  }

  /** `answered` is the notice whose button was pressed, so that this press does not count as a double tap. */
  private async signInBy(
    attempt: (here: AbortSignal) => Promise<PersistedSession>,
    answered?: SessionNotice,
  ): Promise<void> {
    // Declining ends the attempt quietly: the promise resolves, no request is sent and the form
    // stays filled. A restore passes here too, normally without a second question because the
    // first round stored the consent.
    if (!(await this.ensureAgreementAccepted())) return;
    const action = async (here: AbortSignal) => {
      this.services.navigation.prepare(RouteName.home);
      // A rejected attempt skips both writes below, so the stored ticket survives a failed sign-in
      // and is cleared only after a successful one. This order must stay.
      await attempt(here);
      await this.services.settings.write(SettingKey.noticePending, false);
      await this.services.settings.write(SettingKey.signInTicket, null); // the ticket's code is used up
    };
    // The result tells run whether the error was already shown to the person here; false means
    // nothing was shown.
    const failed = (error: unknown) => this.handleSignInFailure(error);
    await this.services.run(action, undefined, { failed, key: answered });
  }

  /**
   * Asks only while the consent is missing. Accepting sets the shared value, which also ticks the
   * checkbox and spares later attempts the question; declining stores nothing, so the next attempt
   * asks again.
   */
  private async ensureAgreementAccepted(): Promise<boolean> {
    const { accepted } = this.services.agreement;
    // peek() reads the value without subscribing to it, since this is a one-time check outside
    // rendering.
    if (accepted.peek()) return true;
    const accept = await confirm(
      this.services.layers,
      {
        message: texts.agreement,
        body: <TermsAgreementLine />,
        cancel: texts.decline,
        accept: texts.accept,
        byEnter: true,
      },
      { closesByTouch: true },
    );
    if (accept) accepted.value = true;
    return accept;
  }

  /**
   * A session notice is looked for first because it needs an answer from the person. What is left
   * becomes a toast if the server could not be reached, and otherwise is returned as not handled.
   */
  private handleSignInFailure(error: unknown): boolean {
    const noticed = readSessionNotice(error);
    if (!noticed) return toastIfUnreachable(this.services.layers, error);
    // Not awaited: the handler answers with a plain boolean, so the failed run does not stay open
    // while the person reads the dialog.
    void this.showSessionNoticeDialog(noticed);
    return true;
  }

  /**
   * Cancelling leaves everything as it is. Accepting goes through signInBy again, so a restore
   * gets the same settings writes and error handling, and a new notice would open a new dialog.
   */
  private async showSessionNoticeDialog(noticed: SessionNotice): Promise<void> {
    const { message } = noticed;
    const goOn = await confirm(this.services.layers, {
      message,
      cancel: texts.cancel,
      accept: texts.restore,
    });
    if (goOn)
      await this.signInBy((here) => this.services.signIn.restoreNoticedSession(noticed, here), noticed);
  }
}

/**
 * Must be called below SignInHolders, which provides SignIn. The memo keeps one flow across
 * renders until the scope, the layers or the runner change.
 */
export function useSignInFlow(): SignInFlow {
  const holders = useHolderScope();
  const layers = useLayers();
  const run = useRunAction();
  return useMemo(
    () =>
      new SignInFlow({
        signIn: holders.get(SignIn),
        agreement: holders.get(SignInAgreement),
        settings: holders.get(SettingsStore),
        navigation: holders.get(Navigation),
        layers,
        run,
      }),
    [holders, layers, run],
  );
}

/** Shows a toast and returns true when no answer came. Signing in again is safe, so nothing more is needed. */
export function toastIfUnreachable(layers: Pick<LayerStack, 'toast'>, error: unknown): boolean {
  // Both conditions count: a GatewayError of another kind, or any other error, gives false and
  // shows no toast.
  const noNetwork = error instanceof GatewayError && error.kind === 'unreachable';
  if (noNetwork) layers.toast(texts.noNetwork);
  return noNetwork;
}
