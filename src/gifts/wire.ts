import { textTable } from '#core/text_table.ts';

/** What a gift was given from, in reports. */
export const giftSources = textTable({
  quickGift: 'quick_gift',
  roomPanel: 'room_panel',
  chatPanel: 'chat_panel',
  callPanel: 'call_panel',
  privateCall: 'private_call',
});
