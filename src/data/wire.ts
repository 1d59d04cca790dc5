import { textTable } from '#core/text_table.ts';

/**
 * A person's profile. Its members stand flat in whatever map brings it along: a post, a room, a message.
 * Some services write a member under its second name.
 */
export const profileWire = textTable({
  userId: 'userId',
  aliasId: 'chatId',
  avatarUrl: 'avatarUrl',
  headImage: 'headImage',
  displayName: 'displayName',
  nickname: 'nickname',
  gender: 'gender',
  birthday: 'birthday',
  signature: 'signature',
  location: 'location',
  followed: 'followed',
  inFollowing: 'inFollowing',
  followingCount: 'followingCount',
  followerCount: 'followerCount',
  likedCount: 'likedCount',
  level: 'level',
  userLevel: 'userLevel',
  grade: 'grade',
  memberGrade: 'memberGrade',
  hostLevel: 'hostLevel',
  broadcasterLevel: 'broadcasterLevel',
  nobleId: 'nobleId',
  nameDecorationId: 'nameDecorationId',
  cardSkinId: 'cardSkinId',
  vip: 'vip',
  certified: 'certified',
  masked: 'masked',
  decorationsHidden: 'decorationsHidden',
  incognito: 'incognito',

  dayRank: 'dayRank',
  dayRankUrl: 'dayRankUrl',
  monthRank: 'monthRank',
  monthRankUrl: 'monthRankUrl',

  labelId: 'labelId',
  wornLabelId: 'wornLabelId',
  label: 'label',
  badgeId: 'badgeId',
  wornBadgeId: 'wornBadgeId',
  frameId: 'frameId',
  wornFrameId: 'wornFrameId',
  avatarFrameId: 'avatarFrameId',
  bubbleId: 'bubbleId',

  /** Around a list of profiles. */
  users: 'users',
  items: 'items',
});

/** What the profile page shows beside the profile, in the same map. */
export const profileDetailsWire = textTable({
  photos: 'photos',
  nameVerified: 'nameVerified',
  faceVerified: 'faceVerified',
  hosting: 'hosting',
  photoUrl: 'url',
  photoStatus: 'status',
});

/** What only the signed-in person's own profile holds, in the same map. */
export const accountWire = textTable({
  realtime: 'realtime',
  channel: 'channel',
  underReview: 'underReview',
  promptsOff: 'promptsOff',
});

/** What a list of people tells beside each profile, in the same map: the room that they have open. */
export const listedProfileWire = textTable({ room: 'room', openRoom: 'openRoom', roomId: 'id' });

/** A person as the room server tells of one. Its maps are small and flat: no two keys may be the same. */
export const roomUserWire = textTable({
  userId: 'id',
  avatarUrl: 'av',
  picture: 'pic',
  displayName: 'nm',
  level: 'lvl',
  grade: 'grad',
  hostLevel: 'host',
  nobleId: 'nb',
  nameDecorationId: 'nameDecoration',
  cardSkinId: 'skn',
  vip: 'vp',
  certified: 'crt',
  masked: 'msk',
  hidden: 'hd',
  label: 'l',
  noLabel: '0',
  badgeId: 'bd',
  worn: 'wrn',
  wornKind: 'k',
  wornId: 'v',
  bubbleId: 'bub',
});

/** The settings that the service gives each person. */
export const currentUserWire = textTable({
  labels: 'profileLabels',
  quickPhrases: 'quickPhrases',
  decorations: 'nameDecorations',
  levelUrl: 'levelUrl',
  vipUrl: 'vipUrl',
  certificationUrl: 'certificationUrl',
  helpUrl: 'helpUrl',
  activityUrl: 'activityUrl',
  noticeUrl: 'noticeUrl',
  shopUrl: 'shopUrl',
  nameCardUrl: 'nameCardUrl',
  giftGuideUrl: 'giftGuideUrl',
  purchaseTermsUrl: 'purchaseTermsUrl',
  accountTermsUrl: 'accountTermsUrl',
  paymentUrl: 'paymentUrl',
  secondPaymentUrl: 'secondPaymentUrl',
  fallbackPaymentUrl: 'fallbackPaymentUrl',
  callAppId: 'callAppId',
  offeredGiftId: 'offeredGiftId',
  giftCounts: 'giftCounts',
  calls: 'calls',

  id: 'id',
  text: 'text',
  outlined: 'outlined',
  color: 'color',
  colors: 'colors',
  animated: 'animated',
  imageUrls: 'imageUrls',
  leftInset: 'leftInset',
  rightInset: 'rightInset',
  count: 'count',
  offered: 'offered',
});

/** The catalogue of materials, and the records in its lists. */
export const catalogueWire = textTable({
  gifts: 'gifts',
  giftTabs: 'giftTabs',
  badges: 'badges',
  bubbles: 'bubbles',
  decorations: 'decorations',
  entranceEffects: 'entranceEffects',
  cardSkins: 'cardSkins',
  eventKinds: 'eventKinds',
  levelBorders: 'levelBorders',
  namedMovies: 'namedMovies',
  entranceBanners: 'entranceBanners',
  materials: 'materials',

  id: 'id',
  name: 'name',
  imageUrl: 'imageUrl',
  movieUrl: 'movieUrl',
  topImageUrl: 'topImageUrl',
  topMovieUrl: 'topMovieUrl',
  bottomImageUrl: 'bottomImageUrl',
  bottomMovieUrl: 'bottomMovieUrl',
  place: 'place',
  reason: 'reason',
  width: 'width',
  height: 'height',
  ids: 'ids',
  forMasked: 'forMasked',
  level: 'level',
  url: 'url',
  kind: 'kind',
});

/** A gift in the catalogue. */
export const giftWire = textTable({
  id: 'id',
  name: 'name',
  pictureUrl: 'pictureUrl',
  iconUrl: 'iconUrl',
  imageUrl: 'imageUrl',
  kind: 'kind',
  tab: 'tab',
  price: 'price',
  priceKind: 'priceKind',
  description: 'description',
  tagText: 'tagText',
  tagLevel: 'tagLevel',
  marked: 'marked',
  effectUrl: 'effectUrl',
  effectKind: 'effectKind',
});

/** What the gateway tells of a live room when it is opened. */
export const roomDetailWire = textTable({
  roomId: 'roomId',
  host: 'serverHost',
  port: 'serverPort',
  boxes: 'boxes',
  notices: 'notices',
  wishes: 'wishes',
  qrText: 'qrText',
  coverUrl: 'coverUrl',

  id: 'id',
  title: 'title',
  opensAt: 'opensAt',
  count: 'count',
  coins: 'coins',
  text: 'text',
  linkUrl: 'linkUrl',
  name: 'name',
  iconUrl: 'iconUrl',

  lines: 'lines',
  effectsOff: 'effectsOff',
  chatOff: 'chatOff',

  pinned: 'pinned',
  goal: 'goal',
  reached: 'reached',
});

/** A room or post that can be played. */
export const playbackWire = textTable({
  id: 'id',
  streamUrl: 'streamUrl',
  available: 'available',
  muted: 'muted',
  entry: 'entry',
  price: 'price',
  owner: 'owner',
  kind: 'kind',
});

/** An item in a list, with its author's profile in the same map, and a category of items. */
export const itemWire = textTable({
  id: 'id',
  imageUrl: 'imageUrl',
  coverUrl: 'coverUrl',
  caption: 'caption',
  count: 'count',
  kind: 'kind',
  categoryId: 'categoryId',
  name: 'name',
  categoryName: 'categoryName',
  itemCount: 'itemCount',
});

/** Records that one page hands to another. */
export const handoverWire = textTable({
  id: 'id',
  coverUrl: 'coverUrl',
  title: 'title',
  description: 'description',
  cornerLabel: 'cornerLabel',
  tags: 'tags',
  lastClip: 'lastClip',
  position: 'position',
  seconds: 'seconds',
  url: 'url',
  caption: 'caption',
  clipCount: 'clipCount',
  status: 'status',
  wholePrice: 'wholePrice',
  clipPrice: 'clipPrice',
  freeClips: 'freeClips',
});

/** One sender of notices in the inbox, with its latest message. */
export const inboxEntryWire = textTable({
  id: 'id',
  kind: 'kind',
  title: 'title',
  iconUrl: 'iconUrl',
  time: 'time',
  latest: 'latest',
  content: 'content',
  text: 'text',
  messageCount: 'messageCount',
  newCount: 'newCount',
  unreadCount: 'unreadCount',
});
