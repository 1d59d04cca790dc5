/*
 * Holds the texts of a room's challenge; `level` takes a name and a number.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  title: '点灯驱雾',
  rules: '驱雾规则',
  chief: '雾王',
  spirit: '雾灵',
  level: '{name} {level}级',
  strength: '雾气还剩多少',
  timeLeft: '剩余时间',
  help: '送礼驱雾',
  won: '雾散了',
  lost: '雾还没散',
});
