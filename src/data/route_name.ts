import { enumeration, type MemberOf } from '#core/enumeration.ts';

/**
 * Every page of the application that can be gone to, with its path. The order is the one in which
 * they are numbered in reports. `home`, `signIn` and `followStart` stand alone, `otherSignIn` lies over
 * `signIn`, all others over `home`.
 */
export const RouteName = enumeration('RouteName', {
  home: { path: '/' },
  signIn: { path: '/sign_in' },
  /** Whom to follow, offered to newcomers. */
  followStart: { path: '/follow_start' },
  otherSignIn: { path: 'other' },
  liveRoom: { path: 'live_room' },
  senderMessages: { path: 'sender_messages' },
  chat: { path: 'chat' },
  imageCrop: { path: 'image_crop' },
  itemEditor: { path: 'item_editor' },
  editableItems: { path: 'my_items' },
  clipPlayer: { path: 'clip' },
  clipCollection: { path: 'clip_collection' },
  videoCover: { path: 'video_cover' },
  clipCreation: { path: 'new_clip' },
  transfers: { path: 'transfers' },
  topUp: { path: 'top_up' },
  wallet: { path: 'wallet' },
  settings: { path: 'settings' },
  accountClosingNotice: { path: 'account_closing_notice' },
  accountClosing: { path: 'account_closing' },
  privacy: { path: 'privacy' },
  blockedUsers: { path: 'blocked_users' },
  playbackSettings: { path: 'playback_settings' },
  /** Numbered, but no page belongs to it. */
  unassigned: { path: 'unassigned' },
  search: { path: 'search' },
  ownProfile: { path: 'me' },
  userProfile: { path: 'user' },
  profileEdit: { path: 'profile_edit' },
  avatarEdit: { path: 'avatar_edit' },
  signatureEdit: { path: 'signature_edit' },
  nameEdit: { path: 'name_edit' },
  itemGrid: { path: 'items' },
  itemPager: { path: 'item_pager' },
  itemViewer: { path: 'item' },
  help: { path: 'help' },
  callRequest: { path: 'call_request' },
  call: { path: 'call' },
  following: { path: 'following' },
  followers: { path: 'followers' },
  webPage: { path: 'web' },
});
export type RouteName = MemberOf<typeof RouteName>;

/** Under these keys pages find whose they are. */
export const roomIdKey = 'roomId';
/** What a list told of the room, a `FeedEntry`: the page need not ask first. */
export const roomEntryKey = 'room';
/** From where a room was opened: the code of a `RoomOpenMode`. */
export const roomOpenModeKey = 'mode';
export const userIdKey = 'userId';
/** What a list told of the person, a `UserProfile`: shown until the page has asked. */
export const profileKey = 'profile';
export const signatureKey = 'signature';
/** With whom a private chat is, by their chat id (`aliasId`). */
export const peerIdKey = 'peerId';
/** The item that a call is about. */
export const itemIdKey = 'itemId';
/** What is known of whom a call is with, a `CallEntryRecord`, and the report of the call. */
export const callEntryKey = 'callEntry';
export const callRunKey = 'callRun';
/** A sender of notices: the id, and what is known of it from the inbox. */
export const senderIdKey = 'senderId';
export const titleKey = 'title';
/** A picked picture or video, a `File`. */
export const fileKey = 'file';
/** A series of clips, and the place of one in it, 1 for the first. */
export const seriesIdKey = 'seriesId';
export const clipNumberKey = 'clipNumber';
/** What a list told of it, as `writeCollectionSummary` writes it. */
export const seriesSummaryKey = 'series';
/** A series that is to be changed, as `writeEditableItem` writes it; none for a new one. */
export const editedSeriesKey = 'editedSeries';
/** How many clips of a series can be watched without paying. */
export const freeClipsKey = 'freeClips';
/** Whose uploads a page shows, a `TransferManager`. */
export const transferManagerKey = 'transfers';
/** Of a video, in whole seconds. */
export const durationKey = 'seconds';
/** Width to height of what is chosen of a picture. */
export const ratioKey = 'ratio';
export const iconUrlKey = 'iconUrl';
/** What somebody asks about who opens the help. */
export const helpSubjectKey = 'subject';
/** How many coins a person is short of, where they come to buy some. */
export const topUpCoinsKey = 'coins';

/** A list of items that the page goes on with, and where in it to begin. */
export const itemListKey = 'items';
export const itemGridKindKey = 'kind';
export const categoryIdKey = 'categoryId';
export const firstItemIdKey = 'firstItemId';
export const firstItemKey = 'firstItem';
/** The report of a visit that a list began; the page goes on with it. */
export const visitKeyKey = 'visitKey';
export const itemOriginKey = 'itemOrigin';
/** The address of a web page, a `URL`. */
export const webPageAddressKey = 'address';
