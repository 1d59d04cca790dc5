import { effect } from '@preact/signals-core';
import { Scope } from '#core/scope.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import type { AppConfig } from '#data/app_config.ts';
import { isWebAddress } from '#data/web_address.ts';
import type { Lifecycle, Platform } from '#platform/platform.ts';
import type { SessionConfigStore } from '#telemetry/session_config_store.ts';
import type { LayerStack } from './layers/layer_stack.ts';
import { LinkQrDialog } from './link_qr_dialog.tsx';
import { texts } from './texts.ts';

const LEAVING_MS = 1200;

/** True as soon as the application is in the background, false when it stays in front. */
function waitForAppPause({ state }: Pick<Lifecycle, 'state'>): Promise<boolean> {
  return new Promise((resolve) => {
    const scope = new Scope();
    const end = (away: boolean) => {
      scope.release();
      resolve(away);
    };
    scope.after(LEAVING_MS, () => end(false));
    scope.own(
      effect(() => {
        const away = state.value !== 'resumed' && state.value !== 'inactive';
        if (away) queueMicrotask(() => end(true)); // an effect does not end itself
      }),
    );
  });
}

/** Hands web pages to the phone: its browser, or the application that they belong to. */
export class ExternalLinks {
  constructor(
    private readonly config: Pick<AppConfig, 'development' | 'ownWebHosts'>,
    private readonly platform: Pick<Platform, 'launcher' | 'lifecycle'>,
    private readonly facts: Pick<SessionConfigStore, 'persistHandoffFallbackFlag'>,
  ) {}

  /** Whether the link leads to a page that may be handed on. */
  accepts(link: string): boolean {
    const address = tryParseUri(link);
    return address !== null && isWebAddress(this.config, address);
  }

  /** Where the application stays in front, the person is shown the link, if there is a place to show it. */
  async openLinkExternally(address: URL, layers?: Pick<LayerStack, 'dialog' | 'toast'>): Promise<void> {
    if (!isWebAddress(this.config, address)) {
      layers?.toast(texts.linkRefused);
      return;
    }
    if (await this.launchExternallyAndWait(address)) return;
    const { launcher } = this.platform;
    if (layers && (await askAgain(layers, address))) await launcher.open(address.href).catch(() => false);
    await this.facts.persistHandoffFallbackFlag();
  }

  /** True when the application has gone to the background for the page. */
  async launchExternallyAndWait(address: URL): Promise<boolean> {
    const { launcher, lifecycle } = this.platform;
    if (!isWebAddress(this.config, address)) return false;
    const taken = await launcher.open(address.href).catch(() => false);
    return taken && waitForAppPause(lifecycle);
  }
}

/** A browser opens other pages only within a tap: one on the link's code is one. */
async function askAgain(layers: Pick<LayerStack, 'dialog'>, link: URL): Promise<boolean> {
  const opened = await layers.dialog<boolean>(
    (layer) => (
      <LinkQrDialog link={link} onClose={() => layer.close(false)} onOpen={() => layer.close(true)} />
    ),
    { label: texts.linkStayed },
  );
  return opened === true;
}
