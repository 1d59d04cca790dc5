/*
 * Gives each kind of upload failure the message its error carries.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  prepareFail: '现在没法上传，请稍后再试',
  unsupportedVendor: '当前版本不支持上传，请先更新',
  underlying: '上传失败，请检查网络后重试',
});
