import type { PhotoName, VideoName } from '../media_library.ts';

/** The kinds of messages that are not plain text. An invitation leads to the sender's room. */
export type SeededCard =
  | { readonly photo: PhotoName }
  | { readonly video: VideoName }
  | { readonly invitation: string }
  /** `mine` marks gifts from the account's person. */
  | { readonly coins: number; readonly mine?: boolean }
  | { readonly activity: string; readonly about: string; readonly picture: PhotoName };

/** A conversation with one of the accounts, oldest line first. `>` marks lines of the account's person. */
interface SeededChat {
  /** The other person's index in the list of people. */
  readonly with: number;
  readonly hoursAgo: number;
  readonly unread: number;
  readonly lines: readonly (string | SeededCard)[];
}

export const seededChats: readonly SeededChat[] = [
  {
    with: 11,
    hoursAgo: 0.2,
    unread: 2,
    lines: [
      '>店里今晚几点关门？',
      '十点，不过你来的话可以晚一点',
      '>那我带本书过来',
      '给你留靠窗的位置',
      { invitation: '边冲咖啡边聊天' },
      '今天有新豆子，埃塞的，花香很明显',
    ],
  },
  {
    with: 4,
    hoursAgo: 1.5,
    unread: 1,
    lines: [
      '葡萄会开门了',
      '>？？？',
      '真的，它跳起来压门把手',
      { photo: 'window_cat' },
      '>完了，冰箱也不安全了',
      '提子在旁边望风',
    ],
  },
  {
    with: 7,
    hoursAgo: 5,
    unread: 0,
    lines: [
      '周六排练来听吗',
      '>几点？在哪？',
      '三点，还是老地方',
      { video: 'campfire' },
      '>好，我带水果',
      '带橘子，别带榴莲',
      '>上次是意外',
    ],
  },
  {
    with: 9,
    hoursAgo: 26,
    unread: 0,
    lines: [
      '下个月去看日出，有一个空位',
      '>要爬多久？',
      '四个小时，凌晨两点出发',
      { photo: 'snow_peak' },
      '>……让我想想',
      '>想好了，去',
    ],
  },
  {
    with: 35,
    hoursAgo: 50,
    unread: 0,
    lines: [
      '照片洗出来了，有一张你的背影特别好',
      { photo: 'moon_bridge' },
      '>寄给我！',
      '地址发我',
      { activity: '巷口影展', about: '周日下午，二十张关于夜晚的照片', picture: 'lantern_alley' },
      '>晚点发你，先谢谢',
    ],
  },
  {
    with: 27,
    hoursAgo: 75,
    unread: 0,
    lines: [
      '>橘子收到了，真的很甜',
      { coins: 66, mine: true },
      '是吧！',
      '钱不用给',
      { coins: 66 },
      '吃完还有',
      '>那我先排队',
    ],
  },
];

/** The alternating lines of a conversation that is long enough to scroll. */
export const smallTalk: readonly string[] = [
  '早',
  '早呀，吃了吗',
  '刚吃完，豆浆油条',
  '今天有点冷，多穿点',
  '好的好的',
  '昨天那部电影看完了吗？',
  '看到一半睡着了',
  '哈哈哈哈，后半段才好看',
  '那今晚继续',
  '地铁好挤',
  '我在等红灯',
  '中午吃什么',
  '面',
  '又是面',
  '面永远不会背叛你',
  '下班了',
  '我还有一会儿',
  '等你一起走',
  '外面的晚霞快看！',
  '看到了，粉色的',
  '今天走了一万两千步',
  '厉害，我只有八百',
  '周末去哪儿',
  '哪儿也不去，躺着',
  '晚安',
  '晚安，明天见',
];

/** Automatic answers to messages. */
export const replies: readonly string[] = [
  '哈哈，真的吗？',
  '好呀',
  '我刚好也在想这个',
  '等我一下，马上回你',
  '说来听听',
  '嗯嗯',
  '那就这么定了',
  '你今天过得怎么样？',
  '晚点给你看照片',
  '这个主意不错',
];
