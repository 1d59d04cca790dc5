/*
 * Chinese wording for the banners; `{name}` in `askToGo` is a slot.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  host: '主播',
  gift: '礼物',
  goThere: '去围观',
  askToGo: '要去{name}的直播间看看吗？',
});
