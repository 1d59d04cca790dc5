import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  nameEmpty: '还没有写名字',
  nameTooLong: '名字最多 {count} 个字',
  giftForNobody: '请选择要送给谁',
});
