/*
 * Holds the host's message for a request without the key.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  keyMissing: '请打开启动廊灯时终端里显示的完整地址',
});
