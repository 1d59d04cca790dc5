import { textTable } from '#core/text_table.ts';

/**
 * A banner for all rooms. Its fields may be nested in `data`; those missing there are read from the outer map.
 */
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
