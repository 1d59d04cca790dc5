import { textTable } from '#core/text_table.ts';

/** What a gift was given from, in reports. */
export const giftSources = textTable({
  quickGift: 'quick_gift',
  /** By the bar at the bottom of a room. */
  roomPanel: 'room_panel',
  roomNotice: 'room_notice',
  roomStage: 'room_stage',
  roomSide: 'room_side',
  roomChat: 'room_chat',
  roomRanking: 'room_ranking',
  hostMenu: 'host_menu',
  chatPanel: 'chat_panel',
  callPanel: 'call_panel',
  privateCall: 'private_call',
});
