/*
 * Holds the posts that exist from the start and a stock of comment lines, both as plain constant
 * data. Posts refer to their authors by position in the list of people and to their pictures by
 * media name, so reordering the people would hand posts to other authors. The indexes go up to 59,
 * which takes a list of at least 60 people. The comment lines stand apart from the posts.
 */
import type { PhotoName, VideoName } from '../media_library.ts';

/**
 * The type lets a post have photos, a video, both or neither. Every entry below has one or the
 * other, not both, and the two with a price, by authors 13 and 35, are videos. No author appears
 * twice.
 */
interface SeededPost {
  /** The author's index in the list of people. */
  readonly author: number;
  /**
   * May contain line breaks, even empty lines, as in the snow post of author 5.
   */
  readonly text: string;
  /**
   * Between one and three names in the entries below; left out, rather than empty, when the post
   * has a video.
   */
  readonly photos?: readonly PhotoName[];
  readonly video?: VideoName;
  /** The price of a paid post, in coins. */
  readonly price?: number;
}

/** The latest first. */
export const seededPosts: readonly SeededPost[] = [
  { author: 0, text: '西湖边散步，风刚好，天刚黑。', photos: ['lake_dusk'] },
  { author: 2, text: '巷子里的灯笼都亮了，跟着光走就到家了。', video: 'lanterns' },
  {
    author: 4,
    text: '葡萄今天在窗台上坐了一整个晚上，我怀疑它在等流星。',
    photos: ['window_cat', 'sleeping_cat'],
  },
  { author: 11, text: '新学的拉花，像一片叶子，也像一颗不太圆的心。', photos: ['coffee'] },
  { author: 1, text: '把海录下来，想家的时候听。', video: 'sea_waves' },
  { author: 8, text: '人均四十，辣到说不出话。值。', photos: ['hotpot'] },
  { author: 9, text: '第三十八次日出之前的星空。', photos: ['tent_stars', 'snow_peak'] },
  { author: 15, text: '过早！碱水面、芝麻酱、辣萝卜丁，少一样都不行。', photos: ['noodles'] },
  { author: 5, text: '下雪了。\n\n全城都安静下来。\n路灯下面，\n一片一片，数得清。', video: 'snow_night' },
  { author: 20, text: '末班车的窗外，永远是同一条霓虹。', photos: ['city_night', 'rain_street'] },
  { author: 25, text: '竹筏漂过去，山就倒过来了。', photos: ['river_karst'] },
  { author: 17, text: '跨年那天的烟花，录得手抖。', video: 'fireworks' },
  { author: 23, text: '烟花三月，桃花先到。', photos: ['blossom', 'moon_bridge'] },
  { author: 36, text: '清明前最后一批，手都采黑了。', photos: ['tea_hills'] },
  { author: 55, text: '沙漠的月亮比城里的大一圈。', photos: ['desert_moon'] },
  { author: 6, text: '平江路尽头的池塘，锦鲤认得我了。', video: 'koi' },
  { author: 10, text: '银杏大道今天开始掉金币。', photos: ['ginkgo'] },
  { author: 45, text: '下班以后的办公室。', photos: ['palm_beach', 'sea_sunset'] },
  { author: 33, text: '灯塔每十二秒亮一次，我数过。', photos: ['lighthouse'] },
  { author: 7, text: '凌晨的高架，一路绿灯。', video: 'night_drive' },
  { author: 59, text: '今晚十点，放一张很老的唱片，来听吗？', photos: ['record'] },
  { author: 27, text: '家里的橘子熟了，甜的，不骗人。', photos: ['oranges'] },
  { author: 14, text: '火堆、星星、一壶酥油茶。', video: 'campfire' },
  { author: 30, text: '西街的塔，傍晚六点的颜色。', photos: ['pagoda_dusk'] },
  { author: 29, text: '零下二十度的小木屋，里面二十六度。', video: 'snow_cabin' },
  { author: 48, text: '师傅说皮要薄，褶要十八个。我包了六个半。', photos: ['dumplings'] },
  { author: 21, text: '练完琴去坐了摩天轮，最高点的时候手机没电了。', photos: ['ferris_wheel'] },
  { author: 13, text: '荷叶做了新杯子的样子。\n池边录了一段，先给你们看。', video: 'koi', price: 20 },
  { author: 3, text: '下雨天不适合出门，适合拍照。', photos: ['rain_street', 'lantern_alley', 'city_night'] },
  { author: 16, text: '夜跑结束，城墙上只剩我和灯。', photos: ['lantern_alley'] },
  {
    author: 35,
    text: '这一年拍得最好的一段，在海边等了三个傍晚。',
    video: 'sea_waves',
    price: 30,
  },
  { author: 26, text: '雨一直下，霓虹一直亮。', video: 'rain_neon' },
  { author: 51, text: '第一百二十六张海上的晚霞。', photos: ['sea_sunset'] },
  { author: 47, text: '雪道封了，只好看山。', photos: ['snow_peak', 'snow_cabin'] },
  { author: 58, text: '第一次做饺子，厨房还在。', photos: ['dumplings'] },
  { author: 18, text: '店门口的猫又胖了，它不是我的，它谁的都不是。', photos: ['sleeping_cat'] },
];

/**
 * A line names neither a writer nor a post, so the code that uses it has to supply both. Some fit
 * only certain pictures, such as the one about taking the cat home.
 */
export const seededComments: readonly string[] = [
  '好美！',
  '在哪里呀，想去',
  '这光线绝了',
  '羡慕了',
  '抱走这只猫',
  '看饿了',
  '下次叫上我',
  '已存为壁纸',
  '你那边也下雨了吗',
  '拍得真好，用的什么相机？',
  '今天第三次刷到你，是缘分',
  '等一个教程',
  '哈哈哈哈真实',
  '晚安',
  '风的声音好治愈',
  '我也在这座城市！',
];
