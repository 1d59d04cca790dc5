import { useCallback } from 'preact/hooks';
import type { AppConfig } from '#data/app_config.ts';
import { RouteName } from '#data/route_name.ts';
import { isWebAddress } from '#data/web_address.ts';
import { useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import type { Navigation } from '../navigation/navigation.ts';
import { texts } from '../texts.ts';
import { type OwnLink, readLink } from './read_link.ts';

/** Opens the links that a person taps. Each part of the application can lend its own. */
export abstract class LinkOpener {
  /** Returns whether something was opened. */
  abstract readonly open: (link: string, options?: LinkOptions) => boolean;
}

interface LinkOptions {
  /** Opens web pages as pages of their own, even where they usually open in a sheet. */
  readonly asPage?: boolean;
}

/**
 * Opens links from messages, banners, notices and web pages. Refuses, with a toast, everything that is neither
 * a web page nor a page of the application.
 */
export class PageLinkOpener extends LinkOpener {
  constructor(
    private readonly config: Pick<AppConfig, 'development' | 'ownWebHosts'>,
    private readonly navigation: Pick<Navigation, 'push' | 'layers'>,
    private readonly openOwn: (link: OwnLink) => Promise<void> = async () => {},
  ) {
    super();
  }

  readonly open = (text: string): boolean => {
    const link = readLink(text);
    switch (link.kind) {
      case 'webPage':
        if (!isWebAddress(this.config, link.address)) return this.refuse(texts.linkRefused);
        void this.navigation.push(RouteName.webPage, { address: link.address });
        return true;
      case 'incomplete':
        return this.refuse(texts.linkIncomplete);
      case 'unknown':
        return this.refuse(text ? texts.linkRefused : texts.noLink);
      default:
        void this.openOwn(link);
        return true;
    }
  };

  private refuse(reason: string): false {
    this.navigation.layers.toast(reason);
    return false;
  }
}

/** Returns `openLink(text)` for the links in a view. */
export function useOpenLink({ asPage = false }: LinkOptions = {}): (link: string) => boolean {
  const holders = useHolderScope();
  // Looked up on tap, so that a page with a link can be drawn before the opener exists.
  return useCallback((link: string) => holders.get(LinkOpener).open(link, { asPage }), [holders, asPage]);
}
