import { textTable } from '#core/text_table.ts';

/** Paths and parameters of the requests about the signed-in person and those they know. */
export const accountRequests = textTable({
  /** Own profile. */
  accountPath: 'account/profile',
  equippedPath: 'account/equipped',
  membershipPath: 'account/membership',
  daysLeft: 'days',
  settingsPath: 'account/settings',
  menuPath: 'account/menu',
  bannersPath: 'banners',

  cataloguePath: 'materials/catalogue',
  catalogueKinds: 'kinds',

  profilePath: 'users/profile',
  profilesPath: 'users/profiles',
  userId: 'userId',
  aliasIds: 'chatIds',
  parts: 'parts',
  allParts: 'all',

  followPath: 'relations/follow',
  unfollowPath: 'relations/unfollow',
  followedPath: 'relations/following',
  followersPath: 'relations/followers',
  blockPath: 'relations/block',
  unblockPath: 'relations/unblock',
  blockedPath: 'relations/blocked',
  suggestedPath: 'relations/suggested',
  source: 'source',

  roomsPath: 'rooms/open',
  followedRoomsPath: 'rooms/followed',
  roomTopicsPath: 'rooms/topics',
  hostedRoomPath: 'rooms/hosted_by',
  playbackPath: 'rooms/playback',
  payEntryPath: 'rooms/pay_entry',
  roomId: 'roomId',
  removedRoomsPath: 'rooms/removed',
  /** In milliseconds since 1970. */
  removedSince: 'since',
});

/** Lists of items. */
export const itemRequests = textTable({
  categoriesPath: 'items/categories',
  featuredPath: 'items/featured',
  categoryPath: 'items/category',
  allPath: 'items/all',
  userPath: 'items/by_user',
  openPath: 'items/open',
  unlockPath: 'items/unlock',
  unlockWithTicketsPath: 'items/unlock_with_tickets',
  categoryId: 'categoryId',
  userId: 'userId',
  itemId: 'itemId',
});

/** The senders of notices. One of them is in `data/wire.ts`. */
export const inboxRequests = textTable({ entriesPath: 'inbox/entries', entries: 'entries' });

export const walletWire = textTable({
  balancePath: 'wallet/balance',
  coins: 'coins',
  secondBalance: 'secondBalance',
  productsPath: 'wallet/products',
  userId: 'userId',
  products: 'products',
  priceCents: 'priceCents',
});

/** Paying for coins. */
export const paymentWire = textTable({
  cardOrderPath: 'orders/card/create',
  cardAddressPath: 'orders/card/address',
  scanOrderPath: 'orders/scan/create',
  scanAddressPath: 'orders/scan/address',
  /** In hundredths, as in the payment pages' addresses. */
  price: 'price',
  orderId: 'orderId',
  payLink: 'payLink',
  status: 'status',
  address: 'address',

  /** What a payment page is told in its address. */
  userId: 'userId',
  method: 'method',
  card: 'card',
  scan: 'scan',
  returnTo: 'returnTo',
  returnAddress: 'page://topUp',
});

/** Gifts to somebody. */
export const giftRequests = textTable({
  sendPath: 'gifts/send',
  /** A few that are given without looking for long. */
  quickPath: 'gifts/quick',
  /** No other gift followed closely. */
  comboEndPath: 'gifts/combo_end',
  scene: 'scene',
  giftId: 'giftId',
  count: 'count',
  receiverIds: 'receiverIds',
  receiverId: 'receiverId',
  combo: 'combo',
  roomId: 'roomId',
});

/** What the person owns, to give away or to use. */
export const ownedItemRequests = textTable({
  listPath: 'owned_items/list',
  usePath: 'owned_items/use',
  itemId: 'itemId',
  count: 'count',
  receiverId: 'receiverId',
  roomId: 'roomId',
  text: 'text',
});

/** The application's newer versions. */
export const updateWire = textTable({
  path: 'application/latest_version',
  installed: 'version',
  installedNumber: 'versionNumber',
  newer: 'newer',
  version: 'latestVersion',
  notes: 'notes',
  url: 'url',
  forced: 'forced',
});

/** The playback settings, as they are stored and reported. */
export const settingsWire = textTable({
  pictureInPicture: 'pictureInPicture',
  feedLayout: 'feedLayout',
  autoplayOnWifi: 'autoplayOnWifi',
  on: 'enabled',
  off: 'disabled',
});
