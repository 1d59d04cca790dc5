/*
 * Chinese chat texts for the person, gathered in one shared table.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  notReady: '聊天还没有准备好，请稍后再试',
  mayNotWrite: '暂时不能给对方发消息',
  interrupted: '发送时应用已关闭',
  peerUnknown: '找不到这个人',
});
