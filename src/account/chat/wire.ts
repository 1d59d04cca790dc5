import { textTable } from '#core/text_table.ts';

/** Requests about private chats. The keys of messages are in `data/chat/wire.ts`. */
export const chatRequests = textTable({
  conversationsPath: 'chats/conversations',
  messagesPath: 'chats/messages',
  readPath: 'chats/read',
  removedPath: 'chats/removed',
  deletePath: 'chats/delete',
  accessPath: 'chats/access',
  sendPath: 'chats/send',

  peerId: 'peerId',
  /** A message id: requests the messages after it. */
  after: 'after',
  /** A message id: requests messages up to and including it. */
  upTo: 'upTo',
  size: 'size',
  messageId: 'messageId',
  /** The key of lists. */
  items: 'items',
  ids: 'ids',

  userId: 'userId',
  scene: 'scene',
  allowed: 'allowed',
  reason: 'reason',
  leastCoins: 'leastCoins',

  /** The encrypted message. */
  envelope: 'envelope',
  category: 'category',
  kind: 'kind',
  content: 'content',
  token: 'token',

  /** The key of a pushed message. */
  message: 'message',
});

/** The code of a message that was refused because the receiver accepts none from the sender. */
export const BLOCKED_CODE = 13107;
