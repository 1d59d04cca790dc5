import { textTable } from '#core/text_table.ts';

/** Requests about the signed-in person and people they know. */
export const accountRequests = textTable({
  /** The person's own profile. */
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
  /** The source of people who were chosen together. */
  selection: 'selection',
  reason: 'reason',

  roomsPath: 'rooms/open',
  followedRoomsPath: 'rooms/followed',
  roomTopicsPath: 'rooms/topics',
  hostedRoomPath: 'rooms/hosted_by',
  playbackPath: 'rooms/playback',
  payEntryPath: 'rooms/pay_entry',
  unlocks: 'unlock',
  roomId: 'roomId',
  removedRoomsPath: 'rooms/removed',
  /** Milliseconds since the epoch. */
  removedSince: 'since',
});

/** Requests for lists of items. */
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

/** The list of notice senders. The keys of a sender are in `data/chat/wire.ts`. */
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
  /** The price in hundredths, as in the addresses of payment pages. */
  price: 'price',
  orderId: 'orderId',
  payLink: 'payLink',
  status: 'status',
  address: 'address',

  /** Parameters in the address of a payment page. */
  userId: 'userId',
  method: 'method',
  card: 'card',
  scan: 'scan',
  returnTo: 'returnTo',
  returnAddress: 'page://topUp',
});

/** Requests that send gifts. */
export const giftRequests = textTable({
  sendPath: 'gifts/send',
  /** A short list of gifts for a quick choice. */
  quickPath: 'gifts/quick',
  /** Reports that a combo has ended. */
  comboEndPath: 'gifts/combo_end',
  scene: 'scene',
  giftId: 'giftId',
  count: 'count',
  receiverIds: 'receiverIds',
  receiverId: 'receiverId',
  combo: 'combo',
  roomId: 'roomId',
});

/** Requests about owned items. */
export const ownedItemRequests = textTable({
  listPath: 'owned_items/list',
  usePath: 'owned_items/use',
  itemId: 'itemId',
  count: 'count',
  receiverId: 'receiverId',
  roomId: 'roomId',
  text: 'text',
});

/** Newer versions of the application. */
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

/** The stored and reported playback settings. */
export const settingsWire = textTable({
  pictureInPicture: 'pictureInPicture',
  feedLayout: 'feedLayout',
  autoplayOnWifi: 'autoplayOnWifi',
  on: 'enabled',
  off: 'disabled',
});
