/*
 * Holds the Chinese wording of the profile screens. Names in braces are slots for fillText: follow
 * with a count of 2 reads 选好了（2）.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  followStart: '选几位感兴趣的人',
  skip: '跳过',
  userId: 'ID：{id}',
  otherPeople: '换一批',
  follow: '选好了（{count}）',

  following: '关注',
  followsNobody: '还没有关注任何人',
  followPerson: '关注',
  followed: '正在关注',
  mutual: '互相关注',
  followers: '粉丝',
  noFollowers: '还没有粉丝',
  mostFollowers: '只显示最近的 {count} 位粉丝',
  blockNamed: '拉黑{name}',
  blockPerson: '确定拉黑{person}',
  blockedPerson: '已拉黑{person}，可以在黑名单中恢复',
  blocked: '黑名单',
  nobodyBlocked: '黑名单里没有人',
  unblock: '移出',
  unblockNamed: '把{name}移出黑名单',
});
