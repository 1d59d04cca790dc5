/*
 * Holds the wording of the call button, card and notices; names in braces are the slots that
 * fillText fills.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  offer: '和主播连麦，每分钟{price}金币',
  offerShort: '连麦',
  offered: '主播开始接听连麦了',
  notOffered: '要等{person}开始接听连麦，才能邀请',
  they: 'TA',
  secondsLeft: '{seconds}秒',
  title: '和主播单独聊聊',
  subtitle: '接通后，只有你们两个人听得到',
  perMinute: '金币/分钟',
  withVideo: '看主播的画面',
  notNow: '下次吧',
  start: '开始通话',
  asked: '已经邀请主播，请稍等',
  cancel: '取消邀请',
  answered: '主播接听了',
});
