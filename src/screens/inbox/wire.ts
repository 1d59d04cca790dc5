import { textTable } from '#core/text_table.ts';

/** The messages of one sender of notices. */
export const senderMessageWire = textTable({
  path: 'inbox/messages',
  senderId: 'senderId',

  id: 'id',
  kind: 'kind',
  /** Seconds since 1970. */
  time: 'sentAt',
  /** Shown instead of the time when the message has none. */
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
