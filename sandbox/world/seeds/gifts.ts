/** Picture, name, price in coins. */
export const seededGifts: readonly (readonly [string, string, number])[] = [
  ['rose', '玫瑰', 1],
  ['candy', '糖果', 2],
  ['paw', '猫爪', 5],
  ['tea', '清茶', 10],
  ['crane', '纸鹤', 20],
  ['lantern', '廊灯', 52],
  ['mooncake', '月饼', 66],
  ['umbrella', '油纸伞', 88],
  ['kite', '风筝', 99],
  ['star', '摘星', 188],
  ['boat', '纸船', 299],
  ['firework', '烟花', 520],
  ['comet', '彗星', 888],
  ['pagoda', '灯塔', 1314],
  ['whale', '鲸落', 3344],
  ['galaxy', '星河', 9999],
];
