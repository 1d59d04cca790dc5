/*
 * Holds the card's wording; `ShareCard` fills `{name}` and `{id}`, so these placeholders must keep
 * their names.
 */
import { textTable } from '#core/text_table.ts';

export const shareCardTexts = textTable({
  card: '分享直播间',
  title: '一起来看直播',
  subtitle: '{name}正在廊灯直播，扫码就能进来',
  hostLine: '主播 {name}    ID：{id}',
  someone: '神秘主播',
  hint: '把这张卡片发给朋友',
  share: '分享给朋友',
  save: '保存图片',
  saved: '图片已保存',
  close: '关闭',
  captureFailed: '卡片没有做好，请再试一次',
});
