/*
 * Holds the texts of the wallet screens in one table.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  wallet: '我的钱包',
  balances: '我的余额',
  coins: '金币',
  points: '收益',
  topUp: '充值',
  buyCoins: '充值金币',
  coinBalance: '金币余额',
});
