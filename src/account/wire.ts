import { textTable } from '#core/text_table.ts';

/** Paths and parameters of the requests about the signed-in person and those they know. */
export const accountRequests = textTable({
  /** Own profile. */
  accountPath: 'account/profile',
  equippedPath: 'account/equipped',
  settingsPath: 'account/settings',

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
  source: 'source',

  hostedRoomPath: 'rooms/hosted_by',
  playbackPath: 'rooms/playback',
  roomId: 'roomId',
});

/** Lists of items. */
export const itemRequests = textTable({
  categoriesPath: 'items/categories',
  featuredPath: 'items/featured',
  categoryPath: 'items/category',
  allPath: 'items/all',
  userPath: 'items/by_user',
  categoryId: 'categoryId',
  userId: 'userId',
});

/** An account that has been signed in on this device. */
export const rememberedAccountWire = textTable({
  userId: 'userId',
  account: 'account',
  avatarUrl: 'avatarUrl',
  displayName: 'displayName',
});

export const walletWire = textTable({
  balancePath: 'wallet/balance',
  coins: 'coins',
  secondBalance: 'secondBalance',
  productsPath: 'wallet/products',
  userId: 'userId',
  products: 'products',
  priceCents: 'priceCents',
});
