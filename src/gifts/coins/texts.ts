/*
 * Holds the wording of the coin purchase. The {price} placeholder is filled by fillText, so its
 * name must match the caller's key.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  buyCoins: '充值金币',
  balance: '当前余额：',
  coins: '金币',
  currency: '元',
  pay: '支付 {price} 元',
  methods: '支付方式',
  card: '银行卡',
  scan: '扫码支付',
  agree: '充值即表示同意',
  terms: '《充值协议》',
  noProducts: '没有加载出来，点按重试',

  handoffFailed: '付款页没有自动打开时，可以扫码或复制链接付款。',
  heedWarnings: '如果手机提示风险，请先核实再继续。',
  spendWisely: '注意理性消费，有问题请点按',
  contact: '联系客服',
  helpSubject: '充值',
});
