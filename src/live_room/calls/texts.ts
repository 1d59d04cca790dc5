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
});
