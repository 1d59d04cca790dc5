import { textTable } from '#core/text_table.ts';

/**
 * A person's profile. Its members stand directly in the map of whatever contains it: a post, a room, a
 * message. Some services write a member under its second name.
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

  /** Contains a list of profiles. */
  users: 'users',
  items: 'items',
});

/** The rest of a profile page, in the same map as the profile. */
export const profileDetailsWire = textTable({
  photos: 'photos',
  nameVerified: 'nameVerified',
  faceVerified: 'faceVerified',
  hosting: 'hosting',
  photoUrl: 'url',
  photoStatus: 'status',
});

/** Members that only the signed-in person's own profile has, in the same map. */
export const accountWire = textTable({
  realtime: 'realtime',
  channel: 'channel',
  underReview: 'underReview',
  promptsOff: 'promptsOff',
});

/** The open room of a person in a list, in the same map as the profile. */
export const listedProfileWire = textTable({ room: 'room', openRoom: 'openRoom', roomId: 'id' });

/** A person, as the room server sends it. All its records share one flat map, so no two keys may be the same. */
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

  rankLevel: 'rk',
  rankPoints: 'rp',
  rankBonus: 'rkb',
  rankLasting: 'rkl',
  honorCount: 'hnr',
  entrance: 'en',
  bannerId: 'bnr',
  entranceEffectId: 'enfx',
  secondEffectId: 'fx',
  priorityScore: 'prio',
  orderWeight: 'ord',
  title: 'tt',
  listed: 'ls',
});

/** What people do in a room, each with the person in the same map. */
export const roomMessageWire = textTable({
  lineId: 'line',
  text: 'text',
  /** Stands in place of a person's id in messages of the service itself. */
  officialId: '0',
  noticeId: '1',
  linkStart: '[[',
  linkEnd: ']]',
  targetId: 'to',
  targetName: 'toName',
  targetMasked: 'toMasked',
  targetSkinId: 'toSkin',

  giftId: 'gift',
  giftName: 'giftName',
  giftKind: 'giftKind',
  giftCount: 'count',
  receiverId: 'receiver',
  note: 'note',
  runId: 'run',
});

/** The names of a room's events, in the order in which reports number them. */
export const roomEventWire = textTable({
  taskProgress: 'task_progress',
  countdown: 'countdown',
  notice: 'notice',
  banner: 'banner',
  activitiesChanged: 'activities_changed',
  activities: 'activities',
  callOffer: 'call_offer',
  removal: 'removal',
});

/** The names of the events of contests between hosts and of challenges. */
export const roomCallEventWire = textTable({
  started: 'call_started',
  tally: 'call_tally',
  outcome: 'call_outcome',
  status: 'call_status',
  closed: 'call_closed',
  ended: 'call_ended',
  splitStarted: 'call_split_started',
  splitUpdated: 'call_split_updated',
  splitResult: 'call_split_result',
  splitEnded: 'call_split_ended',
});

/** Events whose payload is one whole record. */
export const roomRecordEventWire = textTable({ giftRun: 'gift_run', claimable: 'claimable_item' });

/** The payloads of a room's events. */
export const roomEventPayloadWire = textTable({
  itemId: 'itemId',
  opensAt: 'opensAt',

  userId: 'userId',
  notice: 'notice',
  message: 'message',

  running: 'running',
  value: 'value',
  endsAt: 'endsAt',
  calleeId: 'calleeId',
  price: 'price',
  state: 'state',
});

/** A contest between two hosts, and its changes. */
export const roomCallWire = textTable({
  call: 'call',
  id: 'id',
  peerId: 'peerId',
  startsAt: 'startsAt',
  turnsAt: 'turnsAt',
  endsAt: 'endsAt',
  ownGivers: 'ownGivers',
  peerGivers: 'peerGivers',
  ownScore: 'ownScore',
  peerScore: 'peerScore',
  outcome: 'outcome',
  needed: 'needed',
  given: 'given',
  keepsLayout: 'keepsLayout',
  nextId: 'nextId',
  reason: 'reason',
  title: 'title',
  lines: 'lines',
});

/** An opponent that the people of a room drive away with gifts. */
export const roomChallengeWire = textTable({
  challenge: 'challenge',
  id: 'id',
  kind: 'kind',
  level: 'level',
  opponentId: 'opponentId',
  startedAt: 'startedAt',
  total: 'total',
  interval: 'interval',
  left: 'left',
  strength: 'strength',
  helpers: 'helpers',
  givers: 'givers',
  result: 'result',
  movieUrl: 'movieUrl',
  avatarUrl: 'avatarUrl',
  pictureUrl: 'pictureUrl',
});

/** A live room in a list, with its host's profile in the same map. */
export const feedEntryWire = textTable({
  roomId: 'roomId',
  kind: 'roomKind',
  audienceCount: 'audienceCount',
  coverUrl: 'coverUrl',
  category: 'category',
  categoryIndex: 'categoryIndex',
  inCall: 'inCall',
  hasBoxes: 'hasBoxes',
  topicId: 'topicId',
  topicName: 'topicName',
  title: 'title',
  tagged: 'tagged',
});

/** The small lists that belong to a room. */
export const roomListWire = textTable({
  code: 'code',
  label: 'label',
  unit: 'unit',
  finder: 'finder',
  thing: 'thing',
  count: 'count',
  user: 'user',
  place: 'place',
  score: 'score',
  mode: 'mode',
});

/** The settings that the service has for each person. */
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
  popupNotice: 'popupNotice',
  giftCounts: 'giftCounts',
  games: 'games',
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
  imageUrl: 'imageUrl',
  linkUrl: 'linkUrl',
  title: 'title',
});

/** The menu below the signed-in person's own profile. */
export const profileMenuWire = textTable({
  services: 'services',
  more: 'more',
  label: 'label',
  iconUrl: 'iconUrl',
  linkUrl: 'linkUrl',
});

export const bannerWire = textTable({ id: 'id', imageUrl: 'imageUrl', linkUrl: 'linkUrl', kind: 'kind' });

/** The material catalogue and its records. */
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
  namedPictures: 'namedPictures',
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

export const ownedItemWire = textTable({
  id: 'id',
  name: 'name',
  imageUrl: 'imageUrl',
  kind: 'kind',
  count: 'count',
  featured: 'featured',
  note: 'note',
  /** An ISO 8601 date with time. */
  expiresAt: 'expiresAt',
});

/** The gateway's details of a live room, sent when it is opened. */
export const roomDetailWire = textTable({
  roomId: 'roomId',
  host: 'serverHost',
  port: 'serverPort',
  boxes: 'boxes',
  promoEntries: 'promoEntries',
  toolEntries: 'toolEntries',
  qrText: 'qrText',
  coverUrl: 'coverUrl',

  id: 'id',
  title: 'title',
  opensAt: 'opensAt',
  count: 'count',
  coins: 'coins',
  number: 'number',
  iconUrl: 'iconUrl',
  link: 'link',

  lines: 'lines',
  effectsOff: 'effectsOff',
  chatOff: 'chatOff',

  callOffer: 'callOffer',
  calleeId: 'calleeId',
  price: 'price',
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

/** A post in a list, with its author's profile in the same map, and a category of posts. */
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
  pressedImageUrl: 'pressedImageUrl',
  videoUrl: 'videoUrl',
  offer: 'offer',
  price: 'price',
  takesTickets: 'takesTickets',
  ticketCost: 'ticketCost',
  ownTickets: 'ownTickets',
  unlocked: 'unlocked',
});

/** Records that one page passes to another. */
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
  waitingClips: 'waitingClips',
  wholePrice: 'wholePrice',
  clipPrice: 'clipPrice',
  freeClips: 'freeClips',
});

export const clipWire = textTable({
  id: 'id',
  mediaKey: 'mediaKey',
  title: 'title',
  coverUrl: 'coverUrl',
  number: 'number',
  seconds: 'seconds',
  playable: 'playable',
});

/** A sender of notices in the inbox, with its latest message. */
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

/** Series of clips, as viewers see them. */
export const seriesClipWire = textTable({
  id: 'id',
  title: 'title',
  status: 'status',
  playCount: 'playCount',
  clips: 'clips',
  clipId: 'clipId',
  number: 'number',
  coverUrl: 'coverUrl',
  seconds: 'seconds',
  free: 'free',
  limited: 'limited',
  unlocked: 'unlocked',
  author: 'author',
  liked: 'liked',
  likeCount: 'likeCount',
  videoUrl: 'videoUrl',
  clipPrice: 'clipPrice',
  wholePrice: 'wholePrice',
  offerUrl: 'offerUrl',
});

/** A voice recording in which someone introduces themselves. */
export const voiceClipWire = textTable({ url: 'url', seconds: 'seconds' });
