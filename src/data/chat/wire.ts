import { textTable } from '#core/text_table.ts';

/** A message, as the gateway and the realtime connection bring it. */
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

/** What the content of a message holds when it is more than a text. Some senders use second names. */
export const contentWire = textTable({
  url: 'url',
  imageUrl: 'imageUrl',
  picture: 'picture',
  title: 'title',
  name: 'name',
  subtitle: 'subtitle',
  description: 'description',
  text: 'text',

  width: 'width',
  height: 'height',

  giftId: 'giftId',
  count: 'count',
  itemId: 'itemId',
  roomId: 'roomId',
  seconds: 'seconds',
  unit: 'unit',

  /** To whom a gift went, when the message itself does not say. */
  receiverId: 'receiverId',
  toUser: 'toUser',
});
