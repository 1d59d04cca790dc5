import type { ComponentChildren } from 'preact';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { RememberedAccounts } from '#account/session/remembered_accounts.ts';
import { SignIn } from '#account/session/sign_in.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { SettingsStore } from '#data/settings_store.ts';
import { Gateway } from '#net/gateway.ts';
import { Platform } from '#platform/platform.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { HolderProvider, useHolderScope } from '#ui_kit/hooks/use_holder.tsx';

/** Holders that only the sign-in pages use, so that the application starts without them when signed in. */
export function SignInHolders({ children }: { children: ComponentChildren }) {
  const application = useHolderScope();
  const holders = useController(() =>
    new HolderScope(application)
      .provide(
        RememberedAccounts,
        () => new RememberedAccounts(application.get(SettingsStore), application.get(Platform).secrets),
      )
      .provide(
        SignIn,
        (own) =>
          new SignIn(
            application.get(AppSessionNotifier),
            application.get(Gateway),
            // Resolved at the first sign-in: the page can be drawn without telemetry.
            { openTrackRun: (...values) => application.get(Telemetry).openTrackRun(...values) },
            own.get(RememberedAccounts),
          ),
      ),
  );
  return <HolderProvider scope={holders}>{children}</HolderProvider>;
}
