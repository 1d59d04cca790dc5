/*
 * Builds the scope that holds the application-wide services and describes how each one is made
 * from the others. The chain only registers factories, and every lookup sits inside a factory or a
 * callback, so an entry may refer to one further down, as GatewayOnDemand does with StartupGate.
 * Some dependencies are passed as functions to delay them further, such as the clock for the log
 * service. The real gateway is made apart from the chain, in openGateway, which loads its module
 * on demand and connects its events to the session, the clock and telemetry.
 */
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { shareChanges } from '#core/other_windows.ts';
import { holdWindowLock } from '#core/window_lock.ts';
import { AppConfig } from '#data/app_config.ts';
import { SettingKey, SettingsStore } from '#data/settings_store.ts';
import { Gateway } from '#net/gateway.ts';
import { GatewayOnDemand } from '#net/gateway_on_demand.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { Platform } from '#platform/platform.ts';
import { SignInAgreement } from '#screens/sign_in/sign_in_agreement.ts';
import { DeepLinks } from '#shared/links/deep_links.ts';
import { ExternalLinks } from '#shared/links/external_links.tsx';
import { LinkOpener, PageLinkOpener } from '#shared/links/open_link.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { WebPageServices } from '#shared/web_page/web_page_services.ts';
import { BackgroundTimeTracker } from '#telemetry/background_time_tracker.ts';
import { DeviceReport } from '#telemetry/device_report.ts';
import { LogDelivery } from '#telemetry/log_delivery.ts';
import { LogQueue } from '#telemetry/log_queue.ts';
import { LogService } from '#telemetry/log_service.ts';
import { NativeTextReceiver } from '#telemetry/native_text_receiver.ts';
import { SessionConfigStore } from '#telemetry/session_config_store.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';
import { AccountGate } from './account_gate.ts';
import { routeTable } from './route_table.tsx';
import { signInRedirect } from './sign_in_redirect.ts';

/** Holders that live as long as the application, each created at its first use. */
export function applicationHolders(platform: Platform, readConfig: () => AppConfig): HolderScope {
  // The platform arrives ready-made from the caller, while the configuration is registered as a
  // function, so it is not read until something asks for it.
  const holders = new HolderScope().lend(Platform, platform).provide(AppConfig, readConfig);
  // A function rather than a value: a direct lookup here would read the configuration while the
  // scope is still being filled.
  const config = () => holders.get(AppConfig);
  holders
    .provide(SettingsStore, () => new SettingsStore(platform.settings))
    .provide(NativeTextReceiver, () => new NativeTextReceiver(window, location.origin))
    .provide(
      SessionConfigStore,
      () =>
        new SessionConfigStore(
          holders.get(SettingsStore),
          platform.device,
          holders.get(NativeTextReceiver).texts,
        ),
    )
    .provide(
      LogDelivery,
      () =>
        new LogDelivery(
          new LogQueue(platform.database),
          new LogService(platform.http, config().logService, () => holders.get(NtpTimeService)),
          holders.get(SessionConfigStore),
          platform,
        ),
    )
    .provide(
      Telemetry,
      () =>
        new Telemetry({
          sink: holders.get(LogDelivery),
          appTag: config().appTag,
          network: platform.connectivity.network,
        }),
    )
    .provide(
      AppSessionNotifier,
      () =>
        new AppSessionNotifier(platform.secrets, (userId, before) => {
          // Runs for every reported change, while the clearing below depends on who was there
          // before. From nobody to person A the history stays, and also from A to A. From A to B,
          // or from A to nobody, it is cleared. The write is not awaited, so the session change
          // does not wait for storage.
          holders.get(Telemetry).identify(userId);
          // Clears the search history, so that the next person does not see it.
          if (before !== null && before !== userId)
            void holders.get(SettingsStore).write(SettingKey.searchHistory, null);
        }),
    )
    .provide(
      GatewayOnDemand,
      () => new GatewayOnDemand(() => openGateway(holders), holders.get(StartupGate).settled),
    )
    .provide(Gateway, () => holders.get(GatewayOnDemand))
    .provide(
      DeviceReport,
      () =>
        new DeviceReport(
          holders.get(Gateway),
          platform.device,
          holders.get(SessionConfigStore),
          holders.get(Telemetry),
        ),
    )
    .provide(
      BackgroundTimeTracker,
      () => new BackgroundTimeTracker(holders.get(Telemetry), platform.lifecycle),
    )
    .provide(
      NtpTimeService,
      () => new NtpTimeService(platform.datagrams, platform.lifecycle, config().timeServers),
    )
    .provide(StartupGate, () => new StartupGate())
    .provide(SignInAgreement, () => new SignInAgreement())
    .provide(Navigation, () => new Navigation(routeTable, signInRedirect(holders.get(AppSessionNotifier))))
    .provide(
      WebPageServices,
      () =>
        new WebPageServices(
          config(),
          holders.get(AppSessionNotifier),
          holders.get(SessionConfigStore),
          platform.http,
        ),
    )
    .provide(ExternalLinks, () => new ExternalLinks(config(), platform, holders.get(SessionConfigStore)))
    .provide(DeepLinks, () => {
      const navigation = holders.get(Navigation);
      const outside = holders.get(ExternalLinks);
      // Gives DeepLinks its way out of the application. The layers come from the same navigation
      // that DeepLinks uses, so anything the external opener shows appears among the layers of the
      // current view.
      return new DeepLinks(navigation, (address) => outside.openLinkExternally(address, navigation.layers));
    })
    .provide(
      LinkOpener,
      () => new PageLinkOpener(config(), holders.get(Navigation), holders.get(DeepLinks).open),
    )
    .provide(AccountGate, () => new AccountGate(holders));
  return holders;
}

async function openGateway(holders: HolderScope) {
  // Loaded here and not with the imports at the top, which keeps the module out of the initial
  // load. If loading fails, the returned promise rejects before any listener is attached.
  const { ServiceGateway } = await import('#net/service_gateway.ts');
  const session = holders.get(AppSessionNotifier);
  const telemetry = holders.get(Telemetry);
  const gateway = new ServiceGateway({
    platform: holders.get(Platform),
    config: holders.get(AppConfig),
    identity: holders.get(SessionConfigStore),
    session: {
      // Asked for at the time of use, so a new sign-in needs no new gateway. peek reads the signal
      // without subscribing the caller to it. Both a missing session and an empty token come out
      // as null.
      token: () => session.session.peek()?.token || null,
      // The token goes along with the reason, so that endSessionOf can tell which session is
      // meant, even if another one has begun since the request was sent.
      sessionEnded: (token, reason) => void session.endSessionOf(token, reason),
    },
    holdWindowLock,
  });
  // This and the failure listener below are attached before the gateway is returned, so the
  // caller's first request is already covered by both.
  shareChanges(gateway.changed);
  // The clock service must not start before the first page is shown.
  void holders.get(StartupGate).settled.then(() => {
    // Dates in answers that arrive before the gate settles are not passed on. After that, the
    // first dated answer creates the clock service if nothing else has done so.
    gateway.dated.listen((date) => holders.get(NtpTimeService).followAnswer(date));
  });
  // The event carries an object, but telemetry takes the error first and the path second.
  gateway.failed.listen(({ path, error }) => telemetry.forwardRequestErrorRecord(error, path));
  return gateway;
}
