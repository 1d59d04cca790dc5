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

/** What the content of a message holds when it is more than a text. */
export const contentWire = textTable({
  text: 'text',
  title: 'title',
  subtitle: 'subtitle',
  imageUrl: 'imageUrl',
  width: 'width',
  height: 'height',
  /** Of a picture that is not uploaded yet: where it lies on this device. */
  localFile: 'localFile',
  /** Under these names some senders write the title, the subtitle and the address of the picture. */
  name: 'name',
  description: 'description',
  url: 'url',
  picture: 'picture',

  /** What a card is about. */
  itemId: 'itemId',
  roomId: 'roomId',
  giftId: 'giftId',
  count: 'count',
  unit: 'unit',

  /** To whom a gift went, when the message itself does not say. */
  receiverId: 'receiverId',
  toUser: 'toUser',
});
