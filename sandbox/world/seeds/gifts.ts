/** The effect of a gift: its own picture, or a file of this type with the same name. */
export type GiftShow = 'picture' | 'lowPicture' | 'svga' | 'zip' | 'mp4';

/** Picture, name, price in coins, effect. */
export const seededGifts: readonly (readonly [string, string, number, GiftShow?])[] = [
  ['rose', '玫瑰', 1],
  ['candy', '糖果', 2],
  ['paw', '猫爪', 5],
  ['tea', '清茶', 10],
  ['crane', '纸鹤', 20, 'picture'],
  ['lantern', '廊灯', 52, 'svga'],
  ['mooncake', '月饼', 66, 'lowPicture'],
  ['umbrella', '油纸伞', 88, 'picture'],
  ['kite', '风筝', 99, 'svga'],
  ['star', '摘星', 188, 'zip'],
  ['boat', '纸船', 299, 'svga'],
  ['firework', '烟花', 520, 'svga'],
  ['comet', '彗星', 888, 'mp4'],
  ['pagoda', '灯塔', 1314, 'lowPicture'],
  ['whale', '鲸落', 3344, 'mp4'],
  ['galaxy', '星河', 9999, 'mp4'],
];

/** Additional details of a gift. */
export interface GiftDetails {
  readonly tag?: string;
  readonly isNew?: boolean;
  readonly description?: string;
  /** Marks a gift that only members can give. Shown with its tag. */
  readonly rank?: number;
}

/** The details, by the gift's picture. */
export const giftDetails: Readonly<Record<string, GiftDetails>> = {
  rose: { tag: '人气' },
  lantern: { description: '房间一起点灯时，每一盏都算数。' },
  umbrella: { isNew: true },
  boat: { isNew: true, description: '折一只纸船，顺着河灯漂过去。' },
  firework: { tag: '人气' },
  whale: { description: '送出以后，整个屏幕都是海。' },
  galaxy: { tag: '会员', rank: 7, description: '会员才能送出的一整片星河。' },
};

/** The gifts that can be given only during a contest of two hosts. */
export const callGifts: typeof seededGifts = [
  ['star', '助威星', 10],
  ['kite', '顺风鸢', 52],
  ['comet', '加油彗星', 99],
  ['pagoda', '守擂灯', 520],
];

/** The free gift that people get for staying in a room. */
export const waitingGift: (typeof seededGifts)[number] = ['star', '小星星', 0];
