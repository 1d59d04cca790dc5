/*
 * Holds the message and button label that `LazyView` shows after a failure.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  loadFailed: '页面没能打开',
  retry: '重试',
});
