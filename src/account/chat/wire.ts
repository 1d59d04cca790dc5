import { textTable } from '#core/text_table.ts';

/** Requests about private chats. What a message holds is in `data/chat/wire.ts`. */
export const chatRequests = textTable({
  conversationsPath: 'chats/conversations',
  messagesPath: 'chats/messages',
  readPath: 'chats/read',
  removedPath: 'chats/removed',
  deletePath: 'chats/delete',
  accessPath: 'chats/access',
  sendPath: 'chats/send',

  peerId: 'peerId',
  /** A message id: what comes after it is asked for. */
  after: 'after',
  /** The same, included. */
  upTo: 'upTo',
  size: 'size',
  messageId: 'messageId',
  /** Around lists. */
  items: 'items',
  ids: 'ids',

  userId: 'userId',
  scene: 'scene',
  allowed: 'allowed',
  reason: 'reason',
  leastCoins: 'leastCoins',

  /** The whole message, sealed. */
  envelope: 'envelope',
  category: 'category',
  kind: 'kind',
  content: 'content',
  token: 'token',

  /** Around a pushed message. */
  message: 'message',
});

/** The service refuses a message because its receiver takes none from the sender. */
export const BLOCKED_CODE = 13107;
