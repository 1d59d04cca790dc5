import { type ComponentType, createElement } from 'preact';
import { decodeJsonMap } from '#core/json.ts';
import { itemIdKey, RouteName, roomOpenModeKey } from '#data/route_name.ts';
import { RoomOpenMode } from '#live_room/room_open_mode.ts';
import { QuickSignInPage } from '#screens/sign_in/quick_sign_in_page.tsx';
import type { RouteEntry, RouteTable } from '#ui_kit/layers/navigation.ts';
import { transitions } from '#ui_kit/layers/transitions.ts';

type PageOptions = Omit<RouteEntry, 'screen'>;

/** A page that is opened without anything. */
function plainPage(load: () => Promise<ComponentType>, options?: PageOptions): RouteEntry {
  return {
    screen: async () => {
      const Page = await load();
      return () => <Page />;
    },
    ...options,
  };
}

/** What makes the properties of a view from the arguments comes with the first page that needs it. */
type ArgumentReaders = typeof import('./route_arguments.ts');

function pageWith<Props extends object>(
  readerOf: (readers: ArgumentReaders) => (args: unknown) => Props,
  load: () => Promise<ComponentType<Props>>,
  options?: PageOptions,
): RouteEntry {
  return {
    screen: async () => {
      const [Page, readers] = await Promise.all([load(), import('./route_arguments.ts')]);
      const read = readerOf(readers);
      return (args) => createElement(Page, read(args));
    },
    ...options,
  };
}

/** The item's picture flies to its place: the page only fades in around it. */
const aroundPicture: PageOptions = { page: () => ({ transition: transitions.fade }) };

/** Which page each route shows, with what it is opened, and how it comes. */
export const routeTable: RouteTable = {
  home: plainPage(async () => (await import('#screens/home/home_page.tsx')).HomePage),
  // A newcomer's first page comes with the application itself: it is there sooner.
  signIn: plainPage(async () => QuickSignInPage, { page: () => ({ transition: transitions.rise }) }),
  followStart: plainPage(
    async () => (await import('#screens/profile/follow_start_page.tsx')).FollowStartPage,
  ),
  otherSignIn: plainPage(
    async () => (await import('#screens/sign_in/two_mode_sign_in_page.tsx')).TwoModeSignInPage,
    { under: RouteName.signIn },
  ),
  liveRoom: pageWith(
    (read) => read.liveRoom,
    async () => {
      const { LiveRoomPage } = await import('#live_room/live_room_page.tsx');
      const { NestedPageSheet } = await import('#screens/inbox/nested_page_sheet.tsx');
      return (room) => <LiveRoomPage {...room} messages={(peerId) => <NestedPageSheet peerId={peerId} />} />;
    },
    {
      page: (args) => {
        const fromPager = decodeJsonMap(args)[roomOpenModeKey] === RoomOpenMode.pager.code;
        return fromPager ? { transition: transitions.fade } : {};
      },
    },
  ),
  senderMessages: pageWith(
    (read) => read.senderMessages,
    async () => (await import('#screens/inbox/sender_messages_page.tsx')).SenderMessagesPage,
  ),
  chat: pageWith(
    (read) => read.chat,
    async () => (await import('#screens/chat/chat_page.tsx')).ChatPage,
    {
      page: () => ({ background: '#121214' }),
    },
  ),
  imageCrop: pageWith(
    (read) => read.imageCrop,
    async () => (await import('#screens/creation/image_crop_page.tsx')).ImageCropPage,
  ),
  itemEditor: pageWith(
    (read) => read.itemEditor,
    async () => (await import('#screens/creation/item_editor_page.tsx')).ItemEditorPage,
  ),
  editableItems: plainPage(
    async () => (await import('#screens/creation/editable_items_page.tsx')).EditableItemsPage,
  ),
  clipPlayer: pageWith(
    (read) => read.clipPlayer,
    async () => (await import('#screens/series/series_viewer_page.tsx')).SeriesViewerPage,
  ),
  clipCollection: pageWith(
    (read) => read.clipCollection,
    async () => (await import('#screens/creation/clip_collection_page.tsx')).ClipCollectionPage,
  ),
  videoCover: pageWith(
    (read) => read.videoCover,
    async () => (await import('#screens/creation/video_cover_page.tsx')).VideoCoverPage,
  ),
  clipCreation: pageWith(
    (read) => read.clipCreation,
    async () => (await import('#screens/creation/clip_creation_page.tsx')).ClipCreationPage,
  ),
  transfers: pageWith(
    (read) => read.transfers,
    async () => (await import('#screens/creation/transfers_page.tsx')).TransfersPage,
  ),
  topUp: pageWith(
    (read) => read.topUp,
    async () => (await import('#screens/wallet/top_up_page.tsx')).TopUpPage,
    { page: () => ({ identity: 'coins' }) }, // several gifts may fail at once for want of them
  ),
  wallet: plainPage(async () => (await import('#screens/wallet/wallet_page.tsx')).WalletPage),
  settings: plainPage(async () => (await import('#screens/settings/settings_page.tsx')).SettingsPage),
  accountClosingNotice: plainPage(
    async () => (await import('#screens/settings/account_closing_pages.tsx')).AccountClosingNoticePage,
  ),
  accountClosing: plainPage(
    async () => (await import('#screens/settings/account_closing_pages.tsx')).AccountClosingPage,
  ),
  privacy: plainPage(async () => (await import('#screens/settings/privacy_page.tsx')).PrivacyPage),
  blockedUsers: plainPage(
    async () => (await import('#screens/profile/blocked_users_page.tsx')).BlockedUsersPage,
  ),
  playbackSettings: plainPage(
    async () => (await import('#screens/settings/playback_settings_page.tsx')).PlaybackSettingsPage,
  ),
  search: plainPage(async () => (await import('#screens/search/search_page.tsx')).SearchPage),
  ownProfile: plainPage(async () => (await import('#screens/profile/profile_page.tsx')).OwnProfilePage),
  userProfile: pageWith(
    (read) => read.userProfile,
    async () => (await import('#screens/profile/profile_page.tsx')).ProfilePage,
  ),
  profileEdit: plainPage(
    async () => (await import('#screens/profile/profile_edit_page.tsx')).ProfileEditPage,
  ),
  avatarEdit: plainPage(async () => (await import('#screens/creation/avatar_page.tsx')).AvatarPage),
  signatureEdit: pageWith(
    (read) => read.signatureEdit,
    async () => (await import('#screens/profile/profile_edit_page.tsx')).SignaturePage,
  ),
  nameEdit: plainPage(async () => (await import('#screens/profile/name_edit_page.tsx')).NameEditPage),
  itemGrid: pageWith(
    (read) => read.itemGrid,
    async () => (await import('#screens/items/item_grid_page.tsx')).ItemGridPage,
  ),
  itemPager: pageWith(
    (read) => read.itemPager,
    async () => (await import('#screens/items/item_pager_page.tsx')).ItemPagerPage,
    aroundPicture,
  ),
  itemViewer: pageWith(
    (read) => read.itemViewer,
    async () => (await import('#screens/items/item_pager_page.tsx')).ItemPagerPage,
    aroundPicture,
  ),
  help: pageWith(
    (read) => read.help,
    async () => (await import('#screens/web/help_page.tsx')).HelpPage,
  ),
  callRequest: pageWith(
    (read) => read.callRequest,
    async () => (await import('#screens/calls/call_request_page.tsx')).CallRequestPage,
    { page: (args) => ({ identity: `call about ${decodeJsonMap(args)[itemIdKey]}` }) },
  ),
  call: pageWith(
    (read) => read.call,
    async () => (await import('#screens/calls/call_page.tsx')).CallPage,
  ),
  following: plainPage(async () => (await import('#screens/profile/following_page.tsx')).FollowingPage),
  followers: plainPage(async () => (await import('#screens/profile/followers_page.tsx')).FollowersPage),
  webPage: pageWith(
    (read) => read.webPage,
    async () => (await import('#screens/web/web_page_screen.tsx')).WebPageScreen,
  ),
};
