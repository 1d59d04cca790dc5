/*
 * Holds the Chinese wording that a live room shows, in two tables that other modules read by key,
 * so a changed key must change at its uses too.
 */
import { textTable } from '#core/text_table.ts';

/**
 * The first six entries tell of a failure or a refusal; the last three are lines of the room
 * itself.
 */
export const texts = textTable({
  sendFailed: '发送失败，请重试',
  notConnected: '还没有连上直播间',
  signInFirst: '请先登录',
  muted: '你被禁言了，暂时不能说话',
  signedOut: '登录已失效，请重新登录',
  removed: '你已被请出直播间',

  system: '系统消息',
  welcome: '欢迎来到直播间，玩得开心',
  followPrompt: '喜欢就关注主播吧',
});

/** How somebody comes into a room, behind their name. */
export const arrivalTexts = textTable({
  masked: '来了',
  honor1: '周守护',
  honor2: '月守护',
  honor3: '年守护',
  rank1: '青铜骑士',
  rank2: '白银骑士',
  rank3: '黄金骑士',
  bonus1: '连续一月的骑士',
  bonus2: '连续一季的骑士',
  bonus3: '连续一年的骑士',
  newcomer: '来凑热闹',
  regular: '驾到',
  friend: '到场',
  patron: '光临',
  star: '登场',
  legend: '闪亮登场',
});
