import { render } from 'preact';
import { AppSessionNotifier, keepsSession } from '#account/session/app_session.ts';
import { delay } from '#core/delay.ts';
import { reportUnreadableTo } from '#core/json.ts';
import { readAppConfig } from '#data/app_config.ts';
import { RouteName } from '#data/route_name.ts';
import { GatewayOnDemand } from '#net/gateway_on_demand.ts';
import { readBoot } from '#platform/boot.ts';
import { PagePlatform } from '#platform/page_platform.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { diagnosticText } from '#telemetry/clean_text.ts';
import { openScreen } from '#ui_kit/frame/screen_metrics.ts';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';
import { AccountGate } from './account_gate.ts';
import { AppRootView } from './app_root_view.tsx';
import { applicationHolders } from './application_holders.ts';

/** Starts the application and shows the first screen. Reads the session first, to know who is signed in. */
export async function startApplication(stage: HTMLElement): Promise<void> {
  const boot = readBoot();
  reportUnreadableTo((error) => console.debug('left out of a list:', diagnosticText(String(error))));
  openScreen(stage);
  const config = () => readAppConfig(boot.config);
  const platform = new PagePlatform(boot, () => config().voiceServer);
  const holders = applicationHolders(platform, config);
  const session = holders.get(AppSessionNotifier);
  const navigation = holders.get(Navigation);
  const prepareHome = () =>
    Promise.all([
      holders.get(AccountGate).open(),
      navigation.prepare(RouteName.home),
      holders.get(GatewayOnDemand).prepare(),
    ]);
  // Loads the home page's code while the session is read, so that the first drawing contains the page.
  const home = keepsSession(platform.secrets) ? prepareHome() : undefined;
  await session.restoreSession();
  if (session.userId === null) {
    await navigation.prepare(RouteName.signIn);
  } else {
    await home;
    await delay(0); // the requests for the rooms leave before the page is drawn
  }
  navigation.goToFirstRoute();
  render(<AppRootView holders={holders} />, stage);
  void holders.get(StartupGate).settled.then(keepUpright); // it would delay the first screen by 4 %
}

/** Asks the device not to turn the screen. Most browsers refuse it outside of an installed application. */
function keepUpright(): void {
  const orientation: { lock?(to: 'portrait'): Promise<void> } = screen.orientation ?? {};
  orientation.lock?.('portrait').catch(() => {});
}
