import { useCallback } from 'preact/hooks';
import { tryParseUri } from '#core/try_parse_uri.ts';
import type { AppConfig } from '#data/app_config.ts';
import { RouteName } from '#data/route_name.ts';
import { isWebAddress } from '#data/web_address.ts';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import type { Navigation } from '#ui_kit/layers/navigation.ts';
import { texts } from '#ui_kit/texts.ts';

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
    /** Opens a link to a page of the application; returns false for any other link. */
    private readonly openOwn: (address: URL) => boolean = () => false,
  ) {
    super();
  }

  readonly open = (link: string): boolean => {
    const address = tryParseUri(link);
    try {
      if (address && this.openOwn(address)) return true;
    } catch (error) {
      this.navigation.layers.toast(failureText(error));
      return false;
    }
    if (!address || !isWebAddress(this.config, address)) {
      this.navigation.layers.toast(link ? texts.linkRefused : texts.noLink);
      return false;
    }
    void this.navigation.push(RouteName.webPage, { address });
    return true;
  };
}

/** Returns `openLink(text)` for the links in a view. */
export function useOpenLink({ asPage = false }: LinkOptions = {}): (link: string) => boolean {
  const holders = useHolderScope();
  // Looked up on tap, so that a page with a link can be drawn before the opener exists.
  return useCallback((link: string) => holders.get(LinkOpener).open(link, { asPage }), [holders, asPage]);
}
