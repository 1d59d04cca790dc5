/*
 * Gives the crop editor its words and `redrawPicture` its error message.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  adjust: '拖动和缩放图片，选出想要的部分',
  unreadable: '这张图片打不开，换一张试试',
});
