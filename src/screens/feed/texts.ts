/*
 * Holds the Chinese wording of the feed screens. Parts in braces, such as {name}, are filled in by
 * callers through fillText, so a reworded text must keep them exactly.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  activities: '廊下活动',
  noActivities: '最近没有活动',
  nobodyLive: '现在没有人开播，过会儿再来看看',
  openRoom: '进入直播间',
  opensSoon: '{seconds}秒后进入直播间',
  roomOf: '{name}的直播间',
  host: '@{name}',

  tileGuideTitle: '{name}正在直播',
  tileGuide: '不用点开，先看一眼直播',

  callSomebody: '随机通话',
  random: '随机',

  followAndOpen: '关注并进入直播间',
  hide: '不感兴趣',
  hideWarning: '以后不再推荐这位主播，再点一次确认',
  cancel: '取消',

  suggested: '你可能想认识',
  follow: '关注',
  followPerson: '关注 {name}',
  followedLive: '关注的人正在直播',
  discover: '随便逛逛',
  shuffle: '换一换',
  nobodyToSuggest: '暂时没有新的推荐',
});
