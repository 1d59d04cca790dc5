/*
 * Chinese wording for the inbox screens, where {count} and {name} mark places to fill in and the
 * bracketed texts serve as previews of messages that have no text to show.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  messages: '消息',
  chooseConversation: '选择聊天',
  notices: '通知',
  conversations: '聊天',
  noMessages: '还没有消息，去认识新朋友吧',
  noNotices: '还没有收到过通知',
  unread: '{count}条未读',
  undelivered: '未送达',

  delete: '删除',
  deleteNamed: '删除和{name}的聊天',
  deleteUnnamed: '删除这个聊天',
  deleteNote: '你这边的聊天记录会被清空，找不回来',

  picture: '[图片]',
  video: '[视频]',
  gift: '[礼物]',
  callInvitation: '[通话邀请]',
  nameCard: '[名片]',
  linkCard: '[链接]',
  newMessage: '[消息]',

  viewPicture: '查看图片',
  playVideo: '播放视频',
  viewDetails: '查看详情',
  unknownMessage: '这条消息需要更新应用后查看',
});
