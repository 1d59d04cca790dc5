/*
 * Holds the Chinese texts of a contest and its gift panel. The keys before, first, second and
 * after equal phase names; {name} and {count} are placeholders.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  rules: '连线规则',
  seconds: '秒',
  before: '马上开始',
  first: '比拼中',
  second: '惩罚时间',
  after: '已经结束',
  won: '我们赢了',
  lost: '对方赢了',
  draw: '平局',
  own: '我方',
  peer: '对方',
  cheer: '为主播助威',
  cheerShort: '助威',
});

/** Texts of the gift panel during a contest. */
export const giftTexts = textTable({
  title: '助威礼物',
  ask: '送出“{name}”，为主播助威？',
  askAgain: '现在送出的礼物不计入比分，仍然送出“{name}”吗？',
  none: '暂时没有助威礼物',
  forfeit: '输的一方要戴的怪眼镜',
  takeOff: '摘下怪眼镜',
  stillNeeded: '再送{count}份礼物，就能帮主播摘下来',
});
