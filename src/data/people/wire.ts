import { textTable } from '#core/text_table.ts';

/**
 * The keys of a person's profile. A post, room or message holds them beside its own keys, in the same map. Some services
 * use another key for the same value.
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
  vipLevel: 'vipLevel',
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
  vipLevel: 'vpl',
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
