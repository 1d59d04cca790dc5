import { useCallback } from 'preact/hooks';
import { tryParseUri } from '#core/try_parse_uri.ts';
import type { AppConfig } from '#data/app_config.ts';
import { RouteName } from '#data/route_name.ts';
import { isWebAddress } from '#data/web_address.ts';
import type { Navigation } from './layers/navigation.ts';
import { failureText } from './run_action.ts';
import { texts } from './texts.ts';
import { useHolderScope } from './use_holder.tsx';

/** Opens the links that a person may tap, as the surroundings want it. */
export abstract class LinkOpener {
  /** True when something was opened. */
  abstract readonly open: (link: string) => boolean;
}

/**
 * Opens the links that come from outside: in messages, banners, notices and web pages. Whatever is no
 * page of the web and none of the application is refused, and the person is told so.
 */
export class PageLinkOpener extends LinkOpener {
  constructor(
    private readonly config: Pick<AppConfig, 'development' | 'ownWebHosts'>,
    private readonly navigation: Pick<Navigation, 'push' | 'layers'>,
    /** Goes where a link of the application itself leads; false when it is none. */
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

/** `openLink(text)` for whatever a person may tap. */
export function useOpenLink(): (link: string) => boolean {
  const holders = useHolderScope();
  // Looked up by the tap: a page with a link in it is drawn without what opens links.
  return useCallback((link: string) => holders.get(LinkOpener).open(link), [holders]);
}
