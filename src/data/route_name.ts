import { enumeration, type MemberOf } from '#core/enumeration.ts';

/**
 * Every page that can be opened, with its path. Reports number the pages in this order. `home`, `signIn` and
 * `followStart` are opened alone, `otherSignIn` above `signIn`, all others above `home`.
 */
export const RouteName = enumeration('RouteName', {
  home: { path: '/' },
  signIn: { path: '/sign_in' },
  /** Suggests people to follow to new users. */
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
  /** A number in reports that has no page. */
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

/**
 * The arguments of each page, by the name of its route. `app/route_table.tsx` adds the properties of every
 * page, because this file cannot import the pages.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled where the pages are known
export interface RouteArguments {}

/** A route whose page opens without arguments. */
export type PlainRoute = RouteName & {
  readonly name: {
    [Name in keyof RouteArguments]: Record<never, never> extends RouteArguments[Name] ? Name : never;
  }[keyof RouteArguments];
};
