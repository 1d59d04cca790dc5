import type { ComponentType } from 'preact';
import {
  asIntOrNull,
  asTextOrNull,
  decodeJsonMap,
  type JsonMap,
  optionalInt,
  optionalText,
  readOrNull,
  requiredInt,
  requiredNumber,
  requiredText,
} from '#core/json.ts';
import type { PagedList } from '#core/paged_list.ts';
import type { CollectionSummary } from '#data/collection_summary.ts';
import { readEditableItem } from '#data/editable_item.ts';
import type { FeedEntry } from '#data/feed_entry.ts';
import { ItemGridKind, type LabeledItem } from '#data/labeled_item.ts';
import {
  callEntryKey,
  callRunKey,
  categoryIdKey,
  clipNumberKey,
  durationKey,
  editedSeriesKey,
  fileKey,
  firstItemIdKey,
  firstItemKey,
  freeClipsKey,
  iconUrlKey,
  itemGridKindKey,
  itemIdKey,
  itemListKey,
  peerIdKey,
  profileKey,
  RouteName,
  ratioKey,
  roomEntryKey,
  roomIdKey,
  roomOpenModeKey,
  senderIdKey,
  seriesIdKey,
  seriesSummaryKey,
  signatureKey,
  titleKey,
  topUpCoinsKey,
  transferManagerKey,
  userIdKey,
  visitKeyKey,
} from '#data/route_name.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { RoomOpenMode } from '#live_room/room_open_mode.ts';
import type { TransferManager } from '#media/transfers/transfer_manager.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { QuickSignInPage } from '#screens/sign_in/quick_sign_in_page.tsx';
import type { RouteEntry, RouteTable } from '#ui_kit/layers/navigation.ts';
import { transitions } from '#ui_kit/layers/transitions.ts';
import { webPageAddressKey } from '#ui_kit/open_link.ts';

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
  return {
    roomId: requiredText(map, roomIdKey),
    entry: map[roomEntryKey] as FeedEntry | undefined,
    mode: map[roomOpenModeKey] as RoomOpenMode | undefined,
    visitKey: optionalText(map, visitKeyKey) ?? undefined,
  };
}

function readCallArguments(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    callId: requiredInt(map, itemIdKey),
    entry: (map[callEntryKey] as CallEntryRecord | undefined) ?? null,
    runKey: asTextOrNull(map[callRunKey]) ?? undefined,
  };
}

function readSenderArguments(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    senderId: asIntOrNull(map[senderIdKey]) ?? 0,
    title: asTextOrNull(map[titleKey]) ?? undefined,
    iconUrl: asTextOrNull(map[iconUrlKey]),
  };
}

function readClipPlayerArguments(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    seriesId: requiredText(map, seriesIdKey),
    firstNumber: optionalInt(map, clipNumberKey) ?? undefined,
    summary: map[seriesSummaryKey] as CollectionSummary | undefined,
    visitKey: optionalText(map, visitKeyKey) ?? undefined,
  };
}

function readItemGridArguments(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    kind: ItemGridKind.withCode(map[itemGridKindKey]) ?? ItemGridKind.all,
    categoryId: optionalInt(map, categoryIdKey) ?? undefined,
    list: map[itemListKey] as PagedList<LabeledItem> | undefined,
  };
}

function readItemPagerArguments(args: unknown) {
  const map = decodeJsonMap(args);
  return {
    list: map[itemListKey] as PagedList<LabeledItem> | undefined,
    firstItemId: optionalText(map, firstItemIdKey) ?? undefined,
    firstItem: map[firstItemKey] as LabeledItem | undefined,
    visitKey: optionalText(map, visitKeyKey) ?? undefined,
  };
}

/** The item's picture flies to its place: the page only fades in around it. */
function itemPages(read: (args: unknown) => ReturnType<typeof readItemPagerArguments>): RouteEntry {
  return {
    screen: async () => {
      const { ItemPagerPage } = await import('#screens/items/item_pager_page.tsx');
      return (args) => <ItemPagerPage {...read(args)} />;
    },
    page: () => ({ transition: transitions.fade }),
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

function readProfileArguments(args: unknown) {
  const map = decodeJsonMap(args);
  return { userId: requiredText(map, userIdKey), profile: map[profileKey] as UserProfile | undefined };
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
      const { NestedPageSheet } = await import('#screens/inbox/nested_page_sheet.tsx');
      return (args) => (
        <LiveRoomPage
          {...readLiveRoomArguments(args)}
          messages={(peerId) => <NestedPageSheet peerId={peerId} />}
        />
      );
    },
    page: (args) =>
      decodeJsonMap(args)[roomOpenModeKey] === RoomOpenMode.list ? { transition: transitions.fade } : {},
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
  itemEditor: {
    screen: async () => {
      const { ItemEditorPage } = await import('#screens/creation/item_editor_page.tsx');
      return (args) => (
        <ItemEditorPage item={readOrNull(() => readEditableItem(decodeJsonMap(args)[editedSeriesKey]))} />
      );
    },
  },
  editableItems: plainPage(
    async () => (await import('#screens/creation/editable_items_page.tsx')).EditableItemsPage,
  ),
  clipPlayer: {
    screen: async () => {
      const { SeriesViewerPage } = await import('#screens/series/series_viewer_page.tsx');
      return (args) => <SeriesViewerPage {...readClipPlayerArguments(args)} />;
    },
  },
  clipCollection: {
    screen: async () => {
      const { ClipCollectionPage } = await import('#screens/creation/clip_collection_page.tsx');
      return (args) => {
        const map = decodeJsonMap(args);
        return (
          <ClipCollectionPage
            seriesId={requiredText(map, seriesIdKey)}
            freeClips={requiredInt(map, freeClipsKey)}
          />
        );
      };
    },
  },
  videoCover: {
    screen: async () => {
      const { VideoCoverPage } = await import('#screens/creation/video_cover_page.tsx');
      return (args) => {
        const map = decodeJsonMap(args);
        return (
          <VideoCoverPage file={requiredFile(map, fileKey)} durationSeconds={requiredInt(map, durationKey)} />
        );
      };
    },
  },
  clipCreation: plainPage(
    async () => (await import('#screens/creation/clip_creation_page.tsx')).ClipCreationPage,
  ),
  transfers: {
    screen: async () => {
      const { TransfersPage } = await import('#screens/creation/transfers_page.tsx');
      return (args) => <TransfersPage manager={decodeJsonMap(args)[transferManagerKey] as TransferManager} />;
    },
  },
  topUp: {
    screen: async () => {
      const { TopUpPage } = await import('#screens/wallet/top_up_page.tsx');
      return (args) => <TopUpPage requiredAmount={asIntOrNull(decodeJsonMap(args)[topUpCoinsKey]) ?? 0} />;
    },
  },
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
  userProfile: {
    screen: async () => {
      const { ProfilePage } = await import('#screens/profile/profile_page.tsx');
      return (args) => <ProfilePage {...readProfileArguments(args)} />;
    },
  },
  profileEdit: plainPage(
    async () => (await import('#screens/profile/profile_edit_page.tsx')).ProfileEditPage,
  ),
  avatarEdit: plainPage(async () => (await import('#screens/creation/avatar_page.tsx')).AvatarPage),
  signatureEdit: {
    screen: async () => {
      const { SignaturePage } = await import('#screens/profile/profile_edit_page.tsx');
      return (args) => {
        const map = decodeJsonMap(args);
        requiredText(map, userIdKey);
        requiredText(map, signatureKey);
        return <SignaturePage />;
      };
    },
  },
  nameEdit: plainPage(async () => (await import('#screens/profile/name_edit_page.tsx')).NameEditPage),
  itemGrid: {
    screen: async () => {
      const { ItemGridPage } = await import('#screens/items/item_grid_page.tsx');
      return (args) => <ItemGridPage {...readItemGridArguments(args)} />;
    },
  },
  itemPager: itemPages(readItemPagerArguments),
  itemViewer: itemPages((args) => ({
    ...readItemPagerArguments(args),
    firstItemId: requiredText(decodeJsonMap(args), firstItemIdKey),
  })),
  help: {
    screen: async () => {
      const { HelpPage } = await import('#screens/web/help_page.tsx');
      return (args) => <HelpPage subject={optionalText(decodeJsonMap(args), 'subject') ?? undefined} />;
    },
  },
  callRequest: {
    screen: async () => {
      const { CallRequestPage } = await import('#screens/calls/call_request_page.tsx');
      return (args) => {
        const { callId, entry } = readCallArguments(args);
        return <CallRequestPage calleeId={callId} entry={entry} />;
      };
    },
    page: (args) => ({ identity: `call about ${requiredInt(decodeJsonMap(args), itemIdKey)}` }),
  },
  call: {
    screen: async () => {
      const { CallPage } = await import('#screens/calls/call_page.tsx');
      return (args) => <CallPage {...readCallArguments(args)} />;
    },
  },
  following: plainPage(async () => (await import('#screens/profile/following_page.tsx')).FollowingPage),
  followers: plainPage(async () => (await import('#screens/profile/followers_page.tsx')).FollowersPage),
  webPage: {
    screen: async () => {
      const { WebPageScreen } = await import('#screens/web/web_page_screen.tsx');
      return (args) => <WebPageScreen address={readWebAddress(args)} />;
    },
  },
};
