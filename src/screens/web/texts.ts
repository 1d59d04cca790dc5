/*
 * Holds the Chinese texts of the help and web page screens.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  close: '关闭网页',
  help: '帮助中心',
  helpFailed: '帮助暂时打不开，点这里返回',
});
