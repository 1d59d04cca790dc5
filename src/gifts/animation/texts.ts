/*
 * Holds the verb for giving and the multiplication sign.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  gives: '送出 ',
  times: '×',
});
