/*
 * Words the video's failure message and names its controls for people.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  failed: '视频打不开',
  play: '播放',
  pause: '暂停',
  position: '播放进度',
});
