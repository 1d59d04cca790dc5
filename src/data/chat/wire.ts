import { textTable } from '#core/text_table.ts';

/** A message, as the gateway and the realtime connection send it. */
export const messageWire = textTable({
  id: 'messageId',
  sender: 'sender',
  receiver: 'receiver',
  kind: 'kind',
  content: 'content',
  /** Seconds. */
  time: 'sentAt',
  category: 'category',
});

/** One conversation in the gateway's list. */
export const conversationWire = textTable({
  peerId: 'peerId',
  lastMessage: 'lastMessage',
  readUpTo: 'readUpTo',
});

/** The content of a message that is more than a text. */
export const contentWire = textTable({
  text: 'text',
  title: 'title',
  subtitle: 'subtitle',
  imageUrl: 'imageUrl',
  width: 'width',
  height: 'height',
  /** The path on this device of a picture that is not uploaded yet. */
  localFile: 'localFile',
  /** Other names that some senders use for the title, the subtitle and the picture's address. */
  name: 'name',
  description: 'description',
  url: 'url',
  picture: 'picture',

  /** The subject of a card. */
  itemId: 'itemId',
  roomId: 'roomId',
  giftId: 'giftId',
  count: 'count',
  unit: 'unit',

  /** The receiver of a gift, when the message itself does not name one. */
  receiverId: 'receiverId',
  toUser: 'toUser',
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
  unreadCount: 'unreadCount',
});
