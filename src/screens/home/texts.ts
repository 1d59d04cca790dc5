/*
 * Holds the wording of the home screen in one table, so that components and their tests refer to a
 * text by key. The {count} in unreadMessages is a marker inside the text and has to survive a
 * change of wording.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  discover: '发现',
  collections: '合集',
  messages: '消息',
  unreadMessages: '消息，{count}条未读',
  me: '我的',
  closeLayouts: '收起',

  layoutGuideTitle: '再点一次“发现”',
  layoutGuide: '可以换一种方式看推荐',
  collectionsGuide: '一集接一集的故事在这里',

  following: '关注',
  feed: '推荐',
  voices: '语音',
  items: '作品',
  live: '直播中',
  search: '搜索',

  pagerLayout: '上下滑动',
  gridLayout: '双列',
  refreshFeed: '刷新推荐',

  settings: '设置',
  ownProfile: '我的主页',
  profileMissing: '你的资料还没有加载出来',
  underReview: '审核中',
  level: '等级',
  followed: '关注',
  followers: '粉丝',
  wallet: '钱包',
  coins: '金币',
  noCoins: '-',
  services: '我的服务',
  more: '更多精彩',

  noticeText: '廊灯给你带来一则消息，要看看吗？',
  openNotice: '去看看',
  close: '关闭',
});
