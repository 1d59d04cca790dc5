/*
 * Messages for the person when a video cannot be opened or its length is outside the limits.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  videoTooLong: '视频最长10分钟，换一个短一点的吧',
  videoTooShort: '视频太短了，至少要5秒',
  videoUnreadable: '这个视频无法播放，换一个试试',
});
