import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  offer: '连麦 {price}/分钟',
  waiting: '等待接听 {seconds}',
  title: '和主播单独聊聊',
  subtitle: '接通后，只有你们两个人听得到',
  perMinute: '金币/分钟',
  withVideo: '看主播的画面',
  notNow: '下次吧',
  start: '开始通话',
  asked: '已经邀请主播，请稍等',
  cancel: '取消邀请',
  answered: '主播接听了',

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
