/*
 * Gives the Chinese wording for the reasons a call cannot start or a request ends unanswered.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  inCall: '你正在通话中，挂断后才能打给别人',
  noAppId: '通话还没有准备好，请稍后再试',
  notGrantedMicphone: '需要使用麦克风才能通话',
  noMicrophone: '麦克风用不了，检查一下再打吧',

  noReply: '没有联系上对方，请再试一次',
  timedOut: '对方没有接听',
  declined: '对方现在不方便通话',
  unavailable: '对方暂时不接通话了',
  replaced: '你发出了新的邀请，这次邀请取消了',
});
