import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  back: '返回',
  nobodyToCall: '现在没有人可以通话，过会儿再来看看',
  startCall: '和TA通话',
  perMinute: '{price}金币/分钟',
  requestHint: '接通后开始计费，随时可以挂断',
  withVideo: '看对方的画面',
  microphoneNeeded: '通话要用到麦克风。请在系统或浏览器的设置里允许使用，再试一次。',
  understood: '知道了',

  waitingNote: '正在邀请对方通话',
  contacting: '正在联系对方…',
  asked: '已经通知对方，请稍等',
  stillWaiting: '对方可能在忙，再等一会儿吧',
  cancel: '取消',
  timedOut: '对方没有接听',
  declined: '对方现在不方便通话',
  unavailable: '对方暂时不接通话了',

  callFailed: '通话没有接通',
  topUp: '去充值',
  leave: '离开',
  callOthers: '和别人聊聊',

  connecting: '正在接通…',
  hangUp: '挂断',
  hangUpQuestion: '要结束这次通话吗？',
  callTime: '通话中',
  mute: '关闭麦克风',
  unmute: '打开麦克风',
  say: '写点什么',
  gift: '送礼物',

  lasted: '通话时长',
  lastedNote: '不足一分钟按一分钟计费',
  noResult: '通话已结束',
  close: '关闭',
});
