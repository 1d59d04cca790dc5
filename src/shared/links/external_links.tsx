import { effect } from '@preact/signals-core';
import { Scope } from '#core/scope.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import type { AppConfig } from '#data/app_config.ts';
import { isWebAddress } from '#data/web_address.ts';
import type { Lifecycle, Platform } from '#platform/platform.ts';
import type { SessionConfigStore } from '#telemetry/session_config_store.ts';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { texts } from '../texts.ts';
import { LinkQrDialog } from './link_qr_dialog.tsx';

const LEAVE_TIMEOUT_MS = 1200;

/** Resolves to true once the application goes to the background, to false if it stays in front. */
function waitForAppPause({ state }: Pick<Lifecycle, 'state'>): Promise<boolean> {
  return new Promise((resolve) => {
    const scope = new Scope();
    const end = (away: boolean) => {
      scope.release();
      resolve(away);
    };
    scope.after(LEAVE_TIMEOUT_MS, () => end(false));
    scope.own(
      effect(() => {
        const away = state.value !== 'resumed' && state.value !== 'inactive';
        if (away) queueMicrotask(() => end(true)); // an effect cannot dispose itself while it runs
      }),
    );
  });
}

/** The result of opening a page: the application went to the background, stayed in front, or nothing opened. */
export type LaunchResult = 'left' | 'stayed' | 'refused';

/** Opens web pages outside the application, in the phone's browser or the app they belong to. */
export class ExternalLinks {
  constructor(
    private readonly config: Pick<AppConfig, 'development' | 'ownWebHosts'>,
    private readonly platform: Pick<Platform, 'launcher' | 'lifecycle'>,
    private readonly facts: Pick<SessionConfigStore, 'persistHandoffFallbackFlag'>,
  ) {}

  /** Whether the link may be opened outside the application. */
  accepts(link: URL | string): boolean {
    const address = tryParseUri(link);
    return address !== null && isWebAddress(this.config, address);
  }

  /**
   * Opens a page. `layers` block touches until it is open, so that a second tap opens no other one. If the application
   * stays in front, they show the link in a dialog.
   */
  async openLinkExternally(
    address: URL,
    layers?: Pick<LayerStack, 'dialog' | 'toast' | 'toasts'>,
  ): Promise<void> {
    if (!isWebAddress(this.config, address)) {
      layers?.toast(texts.linkRefused);
      return;
    }
    const launch = async () => {
      const unblock = layers?.toasts.block();
      try {
        return await this.launchExternallyAndWait(address);
      } finally {
        unblock?.();
      }
    };
    const tries = [await launch()];
    if (tries[0] === 'left') return;
    if (layers && (await askAgain(layers, address))) tries.push(await launch());
    // A browser also refuses to open a page too long after the tap, which says nothing about the phone.
    if (tries.includes('stayed')) await this.facts.persistHandoffFallbackFlag();
  }

  async launchExternallyAndWait(address: URL): Promise<LaunchResult> {
    const { launcher, lifecycle } = this.platform;
    if (!isWebAddress(this.config, address)) return 'refused';
    if (!(await launcher.open(address.href).catch(() => false))) return 'refused';
    return (await waitForAppPause(lifecycle)) ? 'left' : 'stayed';
  }
}

/**
 * Shows the link as a QR code and resolves to whether the person opened it with a tap. A browser opens pages
 * only within a tap.
 */
async function askAgain(layers: Pick<LayerStack, 'dialog'>, link: URL): Promise<boolean> {
  const opened = await layers.dialog<boolean>(
    (layer) => (
      <LinkQrDialog link={link} onClose={() => layer.close(false)} onOpen={() => layer.close(true)} />
    ),
    { label: texts.linkStayed, closesByTouch: false }, // whoever still taps the button below would not see the link
  );
  return opened === true;
}
