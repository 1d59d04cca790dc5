/*
 * Ties each route name to a loader for its view and to options for its page, and derives the
 * argument types of all routes from that same table. `route` checks the options against the
 * properties of the view, PageArguments collects those properties by route name, and the
 * declaration at the end adds them to RouteArguments. Changing the properties of a view therefore
 * changes what its route must be opened with, and the compiler finds the callers that no longer
 * fit.
 */
import { RouteName } from '#data/route_name.ts';
import type { LiveRoomPageProps } from '#live_room/page/live_room_page.tsx';
import { RoomOpenMode } from '#live_room/page/room_open_mode.ts';
import type { ItemPagerPageProps } from '#screens/items/item_pager_page.tsx';
import { QuickSignInPage } from '#screens/sign_in/quick_sign_in_page.tsx';
import type { PageOptions } from '#shared/navigation/navigation.ts';
import { transitions } from '#ui_kit/layers/transitions.ts';

/**
 * Parameters are compared in the opposite direction, so `never` lets a view with any properties
 * fit here; `unknown` would refuse a view that asks for particular ones.
 */
type View = (properties: never) => void;

/**
 * The case without parameters must come first. Such a view also fits the second pattern, where
 * Properties would be inferred as unknown and any argument would be accepted. Record<string,
 * never> refuses every property instead.
 */
type PropertiesOf<V extends View> = V extends () => void
  ? Record<string, never>
  : V extends (properties: infer Properties) => void
    ? Properties
    : never;

/** `screen` loads the code of the page at its first use. The page is opened with the properties of its view. */
function route<V extends View>(screen: () => Promise<V>, options?: PageOptions<PropertiesOf<V>>) {
  // The result keeps the exact type of the view, which PageArguments reads later. Spreading
  // undefined adds nothing, so a route without options holds only its `screen`.
  return { screen, ...options };
}

/** The post's picture moves to its place on the page, so the page itself only fades in. */
const aroundPicture: PageOptions<object> = { page: () => ({ transition: transitions.fade }) };

/**
 * The page and the transition of each route. A new page needs a name in `RouteName` and an entry here. It is
 * opened with the properties of its view.
 */
export const routeTable = {
  home: route(async () => (await import('#screens/home/home_page.tsx')).HomePage),
  // Part of the application's own code, so that a newcomer sees it sooner.
  signIn: route(async () => QuickSignInPage, { page: () => ({ transition: transitions.rise }) }),
  followStart: route(async () => (await import('#screens/profile/follow_start_page.tsx')).FollowStartPage),
  otherSignIn: route(
    async () => (await import('#screens/sign_in/two_mode_sign_in_page.tsx')).TwoModeSignInPage,
    { under: RouteName.signIn },
  ),
  liveRoom: route(
    async () => {
      // Both modules are loaded before the view is returned, so the message sheet needs no further
      // loading inside the room. The wrapper supplies `messages` itself, and Omit takes that
      // property out of the route's arguments, so whoever opens a room does not pass it.
      const { LiveRoomPage } = await import('#live_room/page/live_room_page.tsx');
      const { NestedPageSheet } = await import('#screens/inbox/nested_page_sheet.tsx');
      return (room: Omit<LiveRoomPageProps, 'messages'>) => (
        <LiveRoomPage {...room} messages={(peerId) => <NestedPageSheet peerId={peerId} />} />
      );
    },
    {
      // Only the pager mode chooses a transition. For the others, such as grid and link, the empty
      // object leaves the choice open.
      page: ({ mode }) => (mode === RoomOpenMode.pager ? { transition: transitions.fade } : {}),
    },
  ),
  senderMessages: route(
    async () => (await import('#screens/inbox/sender_messages_page.tsx')).SenderMessagesPage,
  ),
  chat: route(async () => (await import('#screens/chat/chat_page.tsx')).ChatPage, {
    page: () => ({ background: '#121214' }),
  }),
  imageCrop: route(
    async () => (await import('#screens/creation/pictures/image_crop_page.tsx')).ImageCropPage,
  ),
  itemEditor: route(
    async () => (await import('#screens/creation/series/item_editor_page.tsx')).ItemEditorPage,
  ),
  editableItems: route(
    async () => (await import('#screens/creation/series/editable_items_page.tsx')).EditableItemsPage,
  ),
  clipPlayer: route(async () => (await import('#screens/series/series_viewer_page.tsx')).SeriesViewerPage),
  clipCollection: route(
    async () => (await import('#screens/creation/clips/clip_collection_page.tsx')).ClipCollectionPage,
  ),
  videoCover: route(
    async () => (await import('#screens/creation/clips/video_cover_page.tsx')).VideoCoverPage,
  ),
  clipCreation: route(
    async () => (await import('#screens/creation/clips/clip_creation_page.tsx')).ClipCreationPage,
  ),
  transfers: route(async () => (await import('#screens/creation/clips/transfers_page.tsx')).TransfersPage),
  topUp: route(
    async () => (await import('#screens/wallet/top_up_page.tsx')).TopUpPage,
    { page: () => ({ identity: 'coins' }) }, // several gifts may fail at once for lack of coins
  ),
  wallet: route(async () => (await import('#screens/wallet/wallet_page.tsx')).WalletPage),
  settings: route(async () => (await import('#screens/settings/settings_page.tsx')).SettingsPage),
  accountClosingNotice: route(
    async () => (await import('#screens/settings/account_closing_pages.tsx')).AccountClosingNoticePage,
  ),
  accountClosing: route(
    async () => (await import('#screens/settings/account_closing_pages.tsx')).AccountClosingPage,
  ),
  privacy: route(async () => (await import('#screens/settings/privacy_page.tsx')).PrivacyPage),
  blockedUsers: route(async () => (await import('#screens/profile/blocked_users_page.tsx')).BlockedUsersPage),
  playbackSettings: route(
    async () => (await import('#screens/settings/playback_settings_page.tsx')).PlaybackSettingsPage,
  ),
  search: route(async () => (await import('#screens/search/search_page.tsx')).SearchPage),
  ownProfile: route(async () => (await import('#screens/profile/profile_page.tsx')).OwnProfilePage),
  userProfile: route(async () => (await import('#screens/profile/profile_page.tsx')).ProfilePage),
  profileEdit: route(async () => (await import('#screens/profile/profile_edit_page.tsx')).ProfileEditPage),
  avatarEdit: route(async () => (await import('#screens/creation/pictures/avatar_page.tsx')).AvatarPage),
  signatureEdit: route(async () => (await import('#screens/profile/profile_edit_page.tsx')).SignaturePage),
  nameEdit: route(async () => (await import('#screens/profile/name_edit_page.tsx')).NameEditPage),
  itemGrid: route(async () => (await import('#screens/items/item_grid_page.tsx')).ItemGridPage),
  itemPager: route(
    async () => (await import('#screens/items/item_pager_page.tsx')).ItemPagerPage,
    aroundPicture,
  ),
  /** The page for a single post, which must be given. */
  itemViewer: route(async () => {
    // Draws the same component as itemPager and hands the properties on unchanged. The wrapper
    // exists for its parameter type, which makes firstItemId compulsory for this route.
    const { ItemPagerPage } = await import('#screens/items/item_pager_page.tsx');
    return (item: ItemPagerPageProps & { firstItemId: string }) => <ItemPagerPage {...item} />;
  }, aroundPicture),
  help: route(async () => (await import('#screens/web/help_page.tsx')).HelpPage),
  callRequest: route(async () => (await import('#screens/calls/call_request_page.tsx')).CallRequestPage, {
    // The identity depends on the callee: 7 gives `call about 7` and 8 gives `call about 8`,
    // whereas topUp has one fixed identity for all its openings.
    page: ({ calleeId }) => ({ identity: `call about ${calleeId}` }),
  }),
  call: route(async () => (await import('#screens/calls/call_page.tsx')).CallPage),
  following: route(async () => (await import('#screens/profile/following_page.tsx')).FollowingPage),
  followers: route(async () => (await import('#screens/profile/followers_page.tsx')).FollowersPage),
  webPage: route(async () => (await import('#screens/web/web_page_screen.tsx')).WebPageScreen),
};

/**
 * Taken from the value, so that each route keeps the type of its own view. Annotating routeTable
 * with a general record type would erase these differences.
 */
type Routes = typeof routeTable;
/**
 * Unwraps each entry step by step: the loader, the promise it returns, the view inside, and then
 * the properties of that view. For liveRoom this gives LiveRoomPageProps without `messages`.
 */
type PageArguments = { [Name in keyof Routes]: PropertiesOf<Awaited<ReturnType<Routes[Name]['screen']>>> };

/**
 * Merges the derived types into the interface of route_name.ts, so code that knows only the route
 * names gets checked arguments without importing this table. It has to be an interface, since a
 * type alias cannot be merged.
 */
declare module '#data/route_name.ts' {
  interface RouteArguments extends PageArguments {}
}
