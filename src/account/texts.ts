/*
 * Collects the Chinese messages of the account code; braces mark places for values.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  nameEmpty: '还没有写昵称',
  nameTooLong: '昵称最多 {count} 个字',
  signInToPay: '请先登录再充值',
  paymentFailed: '暂时无法支付，请稍后再试',
  priceChanged: '价格变为 {price}，没有扣费',
  offerGone: '现在不能这样购买，没有扣费',
  giftForNobody: '请选择要送给谁',
});
