import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  menu: '点单',
  ask: '主播，{name}吧',
  askForGift: '送你{gift}，{name}吧',
  forGift: '送',
});
