/*
 * Holds the search screens' texts; the tab labels are looked up by SearchTab names, so those keys
 * must match.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  hint: '搜索用户、直播、作品和合集',
  search: '搜索',

  history: '搜索历史',
  clearHistory: '清空',
  recommended: '猜你想认识',

  users: '用户',
  rooms: '直播',
  items: '作品',
  collections: '合集',
  nothingFound: '这里没有找到，看看别的分类吧',

  followed: '已关注',
  followedNamed: '已关注{name}',
  voice: '语音',
  video: '视频',
});
