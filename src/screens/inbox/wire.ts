import { textTable } from '#core/text_table.ts';

/** The messages of one sender of notices. */
export const senderMessageWire = textTable({
  path: 'inbox/messages',
  senderId: 'senderId',

  id: 'id',
  kind: 'kind',
  /** Seconds since 1970. */
  time: 'sentAt',
  /** In words, where the message belongs to no moment. */
  timeText: 'timeText',
  text: 'text',
  title: 'title',
  label: 'label',
  link: 'link',
  url: 'url',
  coverUrl: 'coverUrl',
  width: 'width',
  height: 'height',
});
