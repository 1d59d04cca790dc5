/*
 * Supplies the message of the error with which `playMovieTimes` rejects.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  playFailed: '播放失败',
});
