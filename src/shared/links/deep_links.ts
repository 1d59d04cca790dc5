import { RouteName } from '#data/route_name.ts';
import type { Navigation } from '../navigation/navigation.ts';
import { texts } from '../texts.ts';
import { type OwnLink, readLink } from './read_link.ts';

/** A link to a page of the application without a parameter that the page requires. */
class DeepLinkError extends Error {
  override readonly name = 'DeepLinkError';

  constructor(readonly kind: 'missingParameter') {
    super(texts.linkIncomplete);
  }
}

/** The decision of a caller's hook: it has handled the link itself, or the page may open. */
export type DeepLinkHookResult = 'handled' | 'open';
type DeepLinkHook = (route: RouteName, args: Readonly<Record<string, string>>) => DeepLinkHookResult;

/** Opens the application's own links. */
export class DeepLinks {
  constructor(
    private readonly navigation: Pick<Navigation, 'push'>,
    private readonly openLinkExternally: (address: URL) => Promise<void>,
  ) {}

  /**
   * Opens the link's page and resolves when that page has closed. Resolves at once for a web page or an unknown
   * link. Fails with a `DeepLinkError`.
   */
  async openDeepLink(text: string, hook?: DeepLinkHook): Promise<void> {
    const link = readLink(text);
    if (link.kind === 'incomplete') throw new DeepLinkError('missingParameter');
    if (link.kind !== 'webPage' && link.kind !== 'unknown') await this.open(link, hook);
  }

  readonly open = async (link: OwnLink, hook?: DeepLinkHook): Promise<void> => {
    const show = async (route: RouteName, args: Readonly<Record<string, string>>) => {
      if (hook?.(route, args) !== 'handled') await this.navigation.push(route, args);
    };
    switch (link.kind) {
      case 'room':
        return show(RouteName.liveRoom, { roomId: link.roomId });
      case 'person':
        return show(RouteName.userProfile, { userId: link.userId });
      case 'coins':
        return show(RouteName.topUp, {});
      case 'outside':
        return this.openLinkExternally(link.address);
    }
  };
}
