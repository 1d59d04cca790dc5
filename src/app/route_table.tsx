import type { ComponentType } from 'preact';
import {
  asIntOrNull,
  asTextOrNull,
  decodeJsonMap,
  type JsonMap,
  optionalText,
  requiredInt,
  requiredNumber,
  requiredText,
} from '#core/json.ts';
import type { FeedEntry } from '#data/feed_entry.ts';
import {
  fileKey,
  iconUrlKey,
  itemIdKey,
  peerIdKey,
  RouteName,
  ratioKey,
  roomEntryKey,
  roomIdKey,
  senderIdKey,
  titleKey,
} from '#data/route_name.ts';
import { QuickSignInPage } from '#screens/sign_in/quick_sign_in_page.tsx';
import type { RouteEntry, RouteTable } from '#ui_kit/layers/navigation.ts';
import { transitions } from '#ui_kit/layers/transitions.ts';
import { webPageAddressKey } from '#ui_kit/open_link.ts';
import { pageTitles } from './texts.ts';

/** A page that is still to be built. */
function future(route: keyof typeof pageTitles): RouteEntry {
  return {
    screen: async () => {
      const { FuturePage } = await import('./future_page.tsx');
      return () => <FuturePage title={pageTitles[route]} />;
    },
  };
}

/** A page that is opened without anything. */
function plainPage(load: () => Promise<ComponentType>): RouteEntry {
  return {
    screen: async () => {
      const Page = await load();
      return () => <Page />;
    },
  };
}

function readWebAddress(args: unknown): URL {
  const address = decodeJsonMap(args)[webPageAddressKey];
  if (address instanceof URL) return address;
  throw new TypeError('a web page is opened with its address');
}

function readLiveRoomArguments(args: unknown) {
  const map = decodeJsonMap(args);
  return { roomId: requiredText(map, roomIdKey), entry: map[roomEntryKey] as FeedEntry | undefined };
}

function readSenderArguments(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    senderId: asIntOrNull(map[senderIdKey]) ?? 0,
    title: asTextOrNull(map[titleKey]) ?? undefined,
    iconUrl: asTextOrNull(map[iconUrlKey]),
  };
}

function readCropArguments(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    file: requiredFile(map, fileKey),
    ratio: requiredNumber(map, ratioKey),
    title: optionalText(map, titleKey) ?? undefined,
  };
}

function requiredFile(map: JsonMap, key: string): File {
  const file = map[key];
  if (file instanceof File) return file;
  throw new TypeError(`${key}: expected a file`);
}

/** Which page each route shows, with what it is opened, and how it comes. */
export const routeTable: RouteTable = {
  home: plainPage(async () => (await import('#screens/home/home_page.tsx')).HomePage),
  signIn: {
    // A newcomer's first page comes with the application itself: it is there sooner.
    screen: async () => () => <QuickSignInPage />,
    page: () => ({ transition: transitions.rise }),
  },
  followStart: plainPage(
    async () => (await import('#screens/profile/follow_start_page.tsx')).FollowStartPage,
  ),
  otherSignIn: {
    screen: async () => {
      const { TwoModeSignInPage } = await import('#screens/sign_in/two_mode_sign_in_page.tsx');
      return () => <TwoModeSignInPage />;
    },
    under: RouteName.signIn,
  },
  liveRoom: {
    screen: async () => {
      const { LiveRoomPage } = await import('#live_room/live_room_page.tsx');
      return (args) => <LiveRoomPage {...readLiveRoomArguments(args)} />;
    },
  },
  senderMessages: {
    screen: async () => {
      const { SenderMessagesPage } = await import('#screens/inbox/sender_messages_page.tsx');
      return (args) => <SenderMessagesPage {...readSenderArguments(args)} />;
    },
  },
  chat: {
    screen: async () => {
      const { ChatPage } = await import('#screens/chat/chat_page.tsx');
      return (args) => <ChatPage peerId={requiredText(decodeJsonMap(args), peerIdKey)} />;
    },
    page: () => ({ background: '#121214' }),
  },
  imageCrop: {
    screen: async () => {
      const { ImageCropPage } = await import('#screens/creation/image_crop_page.tsx');
      return (args) => <ImageCropPage {...readCropArguments(args)} />;
    },
  },
  itemEditor: future('itemEditor'),
  editableItems: future('editableItems'),
  clipPlayer: future('clipPlayer'),
  clipCollection: future('clipCollection'),
  videoCover: future('videoCover'),
  clipCreation: future('clipCreation'),
  transfers: future('transfers'),
  topUp: future('topUp'),
  wallet: future('wallet'),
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
  search: future('search'),
  ownProfile: future('ownProfile'),
  userProfile: future('userProfile'),
  profileEdit: future('profileEdit'),
  avatarEdit: plainPage(async () => (await import('#screens/creation/avatar_page.tsx')).AvatarPage),
  signatureEdit: future('signatureEdit'),
  nameEdit: future('nameEdit'),
  itemGrid: future('itemGrid'),
  itemPager: future('itemPager'),
  itemViewer: future('itemViewer'),
  help: {
    screen: async () => {
      const { HelpPage } = await import('#screens/web/help_page.tsx');
      return (args) => <HelpPage subject={optionalText(decodeJsonMap(args), 'subject') ?? undefined} />;
    },
  },
  callRequest: {
    ...future('callRequest'),
    page: (args) => ({ identity: `call about ${requiredInt(decodeJsonMap(args), itemIdKey)}` }),
  },
  call: future('call'),
  following: plainPage(async () => (await import('#screens/profile/following_page.tsx')).FollowingPage),
  followers: plainPage(async () => (await import('#screens/profile/followers_page.tsx')).FollowersPage),
  webPage: {
    screen: async () => {
      const { WebPageScreen } = await import('#screens/web/web_page_screen.tsx');
      return (args) => <WebPageScreen address={readWebAddress(args)} />;
    },
  },
};
