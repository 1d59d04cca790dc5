/*
 * Holds the Chinese wording for pages that are not built yet: the notice that FuturePage shows,
 * and titles whose keys are the route names of routeTable.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  futurePage: '这个页面还在布置中，过些日子再来看看吧',
});

/** Titles of the pages that are still to come. */
export const pageTitles = textTable({
  signIn: '登录',
  otherSignIn: '其他方式登录',
  liveRoom: '直播间',
  itemEditor: '编辑作品',
  editableItems: '我的作品',
  clipPlayer: '播放',
  topUp: '充值',
  wallet: '钱包',
  settings: '设置',
  accountClosingNotice: '注销账号',
  accountClosing: '注销账号',
  privacy: '隐私',
  playbackSettings: '播放设置',
  search: '搜索',
  itemGrid: '作品',
  itemPager: '作品',
  itemViewer: '作品',
  help: '帮助',
  callRequest: '通话',
  call: '通话',
  webPage: '网页',
});
