/*
 * Holds the host menu's wording, with {name} and {gift} filled in later.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  menu: '点单',
  ask: '主播，{name}吧',
  askForGift: '想用{gift}点“{name}”',
  saidAlready: '刚刚说过了，过一会儿再点吧',
  forGift: '送',
});
