import { textTable } from '#core/text_table.ts';

/** What is told in every room. Some of it may stand in `data`, and what is missing there beside it. */
export const roomBannerWire = textTable({
  type: 'type',
  messageType: 'messageType',
  data: 'data',
  frame: 'frame',
  roomId: 'roomId',
  giftId: 'giftId',
  giverName: 'giverName',
  hostName: 'hostName',
  giftName: 'giftName',
  giftCount: 'giftCount',
  template: 'template',
  asksFirst: 'asksFirst',
  level: 'level',
  pictureUrl: 'pictureUrl',
  skipUserIds: 'skipUserIds',
});
