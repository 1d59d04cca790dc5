/*
 * Holds the Chinese messages shown when a request fails, is cancelled or needs a new sign-in.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  refused: '请求没有成功',
  signedOut: '登录已失效，请重新登录',
  unreachable: '网络连接不上，请稍后再试',
  unconfirmed: '没有收到回应，请先确认结果再重试',
  cancelled: '已取消',
  unreadable: '收到的数据有误，请稍后再试',
  unexpected: '出了点问题，请稍后再试',
});
