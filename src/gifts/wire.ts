import { textTable } from '#core/text_table.ts';

/** Where a gift was sent from, for telemetry. */
export const giftSources = textTable({
  quickGift: 'quick_gift',
  /** The gift button at the bottom of a room. */
  roomPanel: 'room_panel',
  roomNotice: 'room_notice',
  roomStage: 'room_stage',
  roomSide: 'room_side',
  roomChat: 'room_chat',
  roomRanking: 'room_ranking',
  hostMenu: 'host_menu',
  chatPanel: 'chat_panel',
  contestPanel: 'call_panel',
  privateCall: 'private_call',
});
