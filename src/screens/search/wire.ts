/*
 * Names the paths, parameters and reply fields of search requests, so that SearchState,
 * readSearchReply and the tests use the same keys.
 */
import { textTable } from '#core/text_table.ts';

export const searchRequests = textTable({
  path: 'search',
  recommendedPath: 'search/recommended',
  count: 'count',
  hosting: 'hosting',
  roomId: 'roomId',
  kind: 'kind',
  keyword: 'keyword',
  cursor: 'cursor',
  size: 'size',

  users: 'users',
  usersCursor: 'usersCursor',
  rooms: 'rooms',
  roomsCursor: 'roomsCursor',
  items: 'items',
  itemsCursor: 'itemsCursor',
  collections: 'collections',
  collectionsCursor: 'collectionsCursor',
});
