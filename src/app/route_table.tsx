import { type ComponentType, createElement } from 'preact';
import { RouteName } from '#data/route_name.ts';
import { RoomOpenMode } from '#live_room/room_open_mode.ts';
import { QuickSignInPage } from '#screens/sign_in/quick_sign_in_page.tsx';
import type { RouteEntry, RouteTable } from '#ui_kit/layers/navigation.ts';
import { transitions } from '#ui_kit/layers/transitions.ts';
import * as argumentsOf from './route_arguments.ts';

type PageOptions = Omit<RouteEntry, 'screen'>;

/** A page that is opened without anything. */
function plainPage(load: () => Promise<ComponentType>, options?: PageOptions): RouteEntry {
  return pageWith(() => ({}), load, options);
}

/** A page whose view takes what the reader makes of the arguments. */
function pageWith<Props extends object>(
  readArguments: (args: unknown) => Props,
  load: () => Promise<ComponentType<Props>>,
  options?: PageOptions,
): RouteEntry {
  return {
    screen: async () => {
      const Page = await load();
      return (args) => createElement(Page, readArguments(args));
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
  liveRoom: {
    screen: async () => {
      const { LiveRoomPage } = await import('#live_room/live_room_page.tsx');
      const { NestedPageSheet } = await import('#screens/inbox/nested_page_sheet.tsx');
      return (args) => (
        <LiveRoomPage
          {...argumentsOf.liveRoom(args)}
          messages={(peerId) => <NestedPageSheet peerId={peerId} />}
        />
      );
    },
    page: (args) =>
      argumentsOf.liveRoom(args).mode === RoomOpenMode.pager ? { transition: transitions.fade } : {},
  },
  senderMessages: pageWith(
    argumentsOf.senderMessages,
    async () => (await import('#screens/inbox/sender_messages_page.tsx')).SenderMessagesPage,
  ),
  chat: pageWith(argumentsOf.chat, async () => (await import('#screens/chat/chat_page.tsx')).ChatPage, {
    page: () => ({ background: '#121214' }),
  }),
  imageCrop: pageWith(
    argumentsOf.imageCrop,
    async () => (await import('#screens/creation/image_crop_page.tsx')).ImageCropPage,
  ),
  itemEditor: pageWith(
    argumentsOf.itemEditor,
    async () => (await import('#screens/creation/item_editor_page.tsx')).ItemEditorPage,
  ),
  editableItems: plainPage(
    async () => (await import('#screens/creation/editable_items_page.tsx')).EditableItemsPage,
  ),
  clipPlayer: pageWith(
    argumentsOf.clipPlayer,
    async () => (await import('#screens/series/series_viewer_page.tsx')).SeriesViewerPage,
  ),
  clipCollection: pageWith(
    argumentsOf.clipCollection,
    async () => (await import('#screens/creation/clip_collection_page.tsx')).ClipCollectionPage,
  ),
  videoCover: pageWith(
    argumentsOf.videoCover,
    async () => (await import('#screens/creation/video_cover_page.tsx')).VideoCoverPage,
  ),
  clipCreation: pageWith(
    argumentsOf.clipCreation,
    async () => (await import('#screens/creation/clip_creation_page.tsx')).ClipCreationPage,
  ),
  transfers: pageWith(
    argumentsOf.transfers,
    async () => (await import('#screens/creation/transfers_page.tsx')).TransfersPage,
  ),
  topUp: pageWith(argumentsOf.topUp, async () => (await import('#screens/wallet/top_up_page.tsx')).TopUpPage),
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
    argumentsOf.userProfile,
    async () => (await import('#screens/profile/profile_page.tsx')).ProfilePage,
  ),
  profileEdit: plainPage(
    async () => (await import('#screens/profile/profile_edit_page.tsx')).ProfileEditPage,
  ),
  avatarEdit: plainPage(async () => (await import('#screens/creation/avatar_page.tsx')).AvatarPage),
  signatureEdit: pageWith(
    argumentsOf.signatureEdit,
    async () => (await import('#screens/profile/profile_edit_page.tsx')).SignaturePage,
  ),
  nameEdit: plainPage(async () => (await import('#screens/profile/name_edit_page.tsx')).NameEditPage),
  itemGrid: pageWith(
    argumentsOf.itemGrid,
    async () => (await import('#screens/items/item_grid_page.tsx')).ItemGridPage,
  ),
  itemPager: pageWith(
    argumentsOf.itemPager,
    async () => (await import('#screens/items/item_pager_page.tsx')).ItemPagerPage,
    aroundPicture,
  ),
  itemViewer: pageWith(
    argumentsOf.itemViewer,
    async () => (await import('#screens/items/item_pager_page.tsx')).ItemPagerPage,
    aroundPicture,
  ),
  help: pageWith(argumentsOf.help, async () => (await import('#screens/web/help_page.tsx')).HelpPage),
  callRequest: pageWith(
    argumentsOf.callRequest,
    async () => (await import('#screens/calls/call_request_page.tsx')).CallRequestPage,
    { page: (args) => ({ identity: `call about ${argumentsOf.callRequest(args).calleeId}` }) },
  ),
  call: pageWith(argumentsOf.call, async () => (await import('#screens/calls/call_page.tsx')).CallPage),
  following: plainPage(async () => (await import('#screens/profile/following_page.tsx')).FollowingPage),
  followers: plainPage(async () => (await import('#screens/profile/followers_page.tsx')).FollowersPage),
  webPage: pageWith(
    argumentsOf.webPage,
    async () => (await import('#screens/web/web_page_screen.tsx')).WebPageScreen,
  ),
};
