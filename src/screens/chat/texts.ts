/*
 * Holds the wording of the chat screen, from the input field to the message cards; numbers are
 * joined on by the cards, as in "5枚" or "×3".
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  message: '消息',
  inputHint: '说点什么',
  refusedHint: '暂时不能给对方发消息',
  send: '发送',
  more: '更多',
  firstMessage: '还没有聊过，打个招呼吧',

  resend: '发送失败，点按重发',
  blocked: '对方没有收下',
  emptyMessage: '[空消息]',
  unavailable: '这条消息打不开',

  picture: '图片',
  video: '视频',
  close: '关闭',

  callSent: '我邀请你通话',
  callTitle: '想和你通话',
  callLabel: '点按查看邀请',
  roomSent: '我邀请你来直播间',
  roomTitle: '直播间',
  roomLabel: '进去看看',
  activityTitle: '活动',
  coinsTitle: '金币',
  coinsUnit: '枚',
  coinsSent: '已送给对方',
  coinsReceived: '送给你的',
  giftGiven: '送出',
  giftName: '礼物',
  times: '×',
  giftNotice: '你送出了',
});
