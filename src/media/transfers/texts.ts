/*
 * Messages for a transfer whose files are missing or whose removal failed.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  videoMissing: '找不到视频文件，请重新添加',
  notRemoved: '没有移除，可以重试',
  coverMissing: '找不到封面图片，请重新添加',
});
