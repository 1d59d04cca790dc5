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

/** What the phone did with a page: the application has gone to the background for it, or has not, or nothing opened. */
export type HandOff = 'left' | 'stayed' | 'refused';

/** Hands web pages to the phone: its browser, or the application that they belong to. */
export class ExternalLinks {
  constructor(
    private readonly config: Pick<AppConfig, 'development' | 'ownWebHosts'>,
    private readonly platform: Pick<Platform, 'launcher' | 'lifecycle'>,
    private readonly facts: Pick<SessionConfigStore, 'persistHandoffFallbackFlag'>,
  ) {}

  /** Whether the link leads to a page that may be handed on. */
  accepts(link: URL | string): boolean {
    const address = tryParseUri(link);
    return address !== null && isWebAddress(this.config, address);
  }

  /** Where the application stays in front, the person is shown the link, if there is a place to show it. */
  async openLinkExternally(address: URL, layers?: Pick<LayerStack, 'dialog' | 'toast'>): Promise<void> {
    if (!isWebAddress(this.config, address)) {
      layers?.toast(texts.linkRefused);
      return;
    }
    const tries = [await this.launchExternallyAndWait(address)];
    if (tries[0] === 'left') return;
    if (layers && (await askAgain(layers, address))) tries.push(await this.launchExternallyAndWait(address));
    // A browser refuses pages that open too long after the tap: that says nothing of the phone.
    if (tries.includes('stayed')) await this.facts.persistHandoffFallbackFlag();
  }

  async launchExternallyAndWait(address: URL): Promise<HandOff> {
    const { launcher, lifecycle } = this.platform;
    if (!isWebAddress(this.config, address)) return 'refused';
    if (!(await launcher.open(address.href).catch(() => false))) return 'refused';
    return (await waitForAppPause(lifecycle)) ? 'left' : 'stayed';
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
