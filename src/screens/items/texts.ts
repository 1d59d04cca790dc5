/*
 * Holds the Chinese wording for the item screens; a name in braces, such as {count}, marks where a
 * value goes.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  featured: '精选',
  byPlace: '去哪儿看看',
  all: '大家的作品',
  allBadge: '每天更新',
  viewAll: '全部',
  pickOne: '随便看一个',
  replay: '视频',
  noItems: '这里还没有作品',
  back: '返回',
  price: '解锁价 {price} 金币',
  unlock: '立即解锁',
  unlockWithTickets: '用 {count} 张解锁券',
  ownTickets: '我有 {count} 张解锁券',
  missingTickets: '还差 {count} 张解锁券',
  notUnlocked: '没有解锁成功，请再试一次',
  unlockedNotHere: '已经解锁，但还没有打开，请再点一次，不会重复扣费',
  itemFailed: '作品打不开',
});
