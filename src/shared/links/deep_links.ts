import { textTable } from '#core/text_table.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { RouteName } from '#data/route_name.ts';
import type { Navigation } from '#ui_kit/layers/navigation.ts';
import { texts } from '#ui_kit/texts.ts';

const wire = textTable({
  outside: 'outside:',
  target: 'url',
  live: 'live:',
  room: 'room',
  roomId: 'id',
  page: 'page:',
  profile: 'profile',
  userId: 'userId',
  topUp: 'topUp',
  coins: 'wallet/coins',
});

/** A link to a page of the application without a parameter that the page requires. */
class DeepLinkError extends Error {
  override readonly name = 'DeepLinkError';

  constructor(readonly kind: 'missingParameter') {
    super(texts.linkIncomplete);
  }
}

type LinkedPage =
  | { readonly route: typeof RouteName.liveRoom; readonly args: { readonly roomId: string } }
  | { readonly route: typeof RouteName.userProfile; readonly args: { readonly userId: string } }
  | { readonly route: typeof RouteName.topUp; readonly args: Record<string, never> };

/** The decision of a caller's hook: it has handled the link itself, or the page may open. */
export type DeepLinkHookResult = 'handled' | 'open';
type DeepLinkHook = (route: RouteName, args: LinkedPage['args']) => DeepLinkHookResult;

/**
 * The application's own links, as they come in messages, banners and web pages:
 *
 *     live://room?id=7                   a live room
 *     page://profile?userId=10002        a person
 *     page://topUp, page://wallet/coins  buying coins
 *     outside://?url=https%3A%2F%2F…     a web page in the phone's browser
 */
export class DeepLinks {
  constructor(
    private readonly navigation: Pick<Navigation, 'push'>,
    private readonly openLinkExternally: (address: URL) => Promise<void>,
  ) {}

  /**
   * Opens the link's page and resolves when that page has closed. Resolves at once for an unknown link. Fails with a
   * `DeepLinkError`.
   */
  async openDeepLink(link: string, hook?: DeepLinkHook): Promise<void> {
    const address = tryParseUri(link);
    await (address && this.find(address, hook)?.());
  }

  /** Opens a link to a page of the application. Returns false for any other link. */
  readonly openIfOwn = (address: URL): boolean => {
    const go = this.find(address);
    void go?.();
    return go !== undefined;
  };

  private find(address: URL, hook?: DeepLinkHook): (() => Promise<unknown>) | undefined {
    if (address.protocol === wire.outside) {
      const target = tryParseUri(address.searchParams.get(wire.target));
      return target ? () => this.openLinkExternally(target) : undefined;
    }
    const page = readLinkedPage(address);
    if (!page) return undefined;
    return async () => {
      if (hook?.(page.route, page.args) !== 'handled') await this.navigation.push(page.route, page.args);
    };
  }
}

function readLinkedPage({ protocol, host, pathname, searchParams }: URL): LinkedPage | null {
  const needed = (name: string) => {
    const value = searchParams.get(name);
    if (value === null) throw new DeepLinkError('missingParameter');
    return value;
  };
  switch (protocol + host + pathname) {
    case wire.live + wire.room:
      return { route: RouteName.liveRoom, args: { roomId: needed(wire.roomId) } };
    case wire.page + wire.profile:
      return { route: RouteName.userProfile, args: { userId: needed(wire.userId) } };
    case wire.page + wire.topUp:
    case wire.page + wire.coins:
      return { route: RouteName.topUp, args: {} };
    default:
      return null;
  }
}
