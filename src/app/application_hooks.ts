import { effect } from '@preact/signals-core';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { afterFrame } from '#core/after_frame.ts';
import type { HolderScope } from '#core/holder_scope.ts';
import { Scope } from '#core/scope.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { Platform } from '#platform/platform.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { BackgroundTimeTracker } from '#telemetry/background_time_tracker.ts';
import { DeviceReport } from '#telemetry/device_report.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';
import { LayerHistory } from '#ui_kit/layers/layer_history.ts';
import { AccountGate } from './account_gate.ts';

/** Services that start by themselves, but only after the first page is shown. */
const BACKGROUND_SERVICES = [NtpTimeService, DeviceReport];

/** The longest time that background services wait for the first page. */
const SETTLE_TIMEOUT_MS = 4000;

/**
 * Starts the application's services with its first frame, and keeps navigation and reports in step with the
 * session.
 */
export class ApplicationHooks {
  private readonly scope = new Scope();

  constructor(private readonly holders: HolderScope) {
    this.followSession();
    this.protectScreenOnce();
    this.scope.own(new LayerHistory(holders.get(Navigation).layers));
    this.scope.own(afterFrame(() => this.afterFirstFrame()));
  }

  release(): void {
    this.scope.release();
  }

  /** Starts reporting, and continues what waited for the first frame. */
  private afterFirstFrame(): void {
    const telemetry = this.holders.get(Telemetry);
    const navigation = this.holders.get(Navigation);
    this.holders.get(StartupGate).complete(() => {
      this.holders.get(BackgroundTimeTracker);
      telemetry.enableReportingOnce();
      let started = false; // only later pages count as views
      this.scope.own(
        effect(() => {
          const page = navigation.location.value;
          if (started) telemetry.pageChanged(page);
          started = true;
        }),
      );
    });
    this.startBackgroundServices();
  }

  /**
   * Lets background services start when the home page shows its content, when the person touches anything,
   * when nobody is signed in, or after a time limit.
   */
  private startBackgroundServices(): void {
    const gate = this.holders.get(StartupGate);
    const settle = () => gate.settle();
    void gate.settled.then(() => {
      if (this.scope.released) return;
      for (const service of BACKGROUND_SERVICES) this.holders.get<object>(service);
    });
    if (this.holders.get(AppSessionNotifier).userId === null) settle();
    this.scope.after(SETTLE_TIMEOUT_MS, settle);
    const options = { capture: true, once: true, signal: this.scope.signal };
    for (const event of ['pointerdown', 'keydown']) addEventListener(event, settle, options);
  }

  /** Goes to the first page whenever someone signs in or out. */
  private followSession(): void {
    const session = this.holders.get(AppSessionNotifier);
    const navigation = this.holders.get(Navigation);
    const account = this.holders.get(AccountGate);
    let last = session.userId;
    this.scope.own(
      effect(() => {
        const { userId } = session;
        if (userId === last) return;
        last = userId;
        if (userId === null) return navigation.goToFirstRoute();
        void account.open().then(() => session.userId === userId && navigation.goToFirstRoute());
      }),
    );
  }

  /** Requests screen protection once, when the application is first in the foreground. */
  private protectScreenOnce(): void {
    const { lifecycle, screenProtection } = this.holders.get(Platform);
    if (!screenProtection.available) return;
    const stop = effect(() => {
      const state = lifecycle.state.value;
      if (state === 'inactive' || state === 'detached') return;
      queueMicrotask(() => this.scope.drop(stop));
      void screenProtection.preventCapture();
    });
    this.scope.own(stop);
  }
}
