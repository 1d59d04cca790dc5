import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  nobodyToCall: '现在没有人可以通话，过会儿再来看看',
  startCall: '和TA通话',
  perMinute: '金币/分钟',
  requestHint: '接通后开始计费，随时可以挂断',
  free: '不花金币',
  freeHint: '这次通话由对方付费，随时可以挂断',
  calleeCard: '对方的名片',
  messages: '私信',
  withVideo: '看对方的画面',

  waitingNote: '正在邀请对方通话',
  contacting: '正在联系对方…',
  asked: '已经通知对方，请稍等',
  stillWaiting: '对方可能在忙，再等一会儿吧',
  cancel: '取消',

  notConnected: '通话没有接通，请稍后再试',
  topUp: '去充值',
  leave: '离开',
  callOthers: '和别人聊聊',

  callWith: '和{name}的通话',
  hangUp: '挂断',
  hangUpQuestion: '要结束这次通话吗？',
  callTime: '通话中',
  mute: '关闭麦克风',
  unmute: '打开麦克风',
  microphoneLost: '对方听不到你，请检查麦克风和它的使用权限',
  say: '写点什么',
  gift: '送礼物',

  lasted: '通话时长',
  lastedNote: '由先邀请的一方付费，不足一分钟按一分钟计',
  coinsUsedUp: '剩下的金币不够再聊一分钟',
  ending: '正在结束通话…',
  noResult: '通话已结束',
  close: '关闭',
});
