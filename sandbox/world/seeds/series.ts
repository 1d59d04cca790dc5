/*
 * Describes the series that exist from the start, which the constructor of `SeriesLibrary` turns
 * into live ones. It walks the list backwards and puts each new series in front, so the order here
 * is kept. Series and clips draw their ids from one counter starting at 500: the last entry
 * becomes series 500 with clips 501 to 522, and the one above it becomes 523. Adding a clip
 * therefore shifts the ids of all entries above it.
 */
import type { PhotoName, VideoName } from '../media_library.ts';

export interface SeededSeries {
  /** The owner's index in the list of people. */
  readonly owner: number;
  /**
   * Shown text, not a key: the live series is identified by its number.
   */
  readonly title: string;
  /**
   * Can be empty, as for 山里三天.
   */
  readonly description: string;
  /**
   * Covers the series alone; each clip takes its cover from its own video.
   */
  readonly cover: PhotoName;
  /**
   * The order decides access: clips 0 and 1 are free and clip 2 is the limited-time one. The
   * length sets the price of the whole series, 40 coins per clip after the second but at least 60:
   * five clips cost 120, a single clip gives 60. A video may recur, because its media key also
   * contains the clip's id.
   */
  readonly clips: readonly (readonly [video: VideoName, title: string])[];
  /** The index of the clip that people with accounts watched last on another device. */
  readonly stoppedAt?: number;
  /** The limited-time free clip is no longer free. */
  readonly limitedIsOver?: boolean;
}

/** The latest first. */
export const seededSeries: readonly SeededSeries[] = [
  {
    owner: 0,
    title: '廊灯夜话',
    description: '一条老巷子，一盏灯，每晚一个小故事。',
    cover: 'lantern_alley',
    clips: [
      ['lanterns', '灯亮起来的时候'],
      ['campfire', '火边的客人'],
      ['koi', '池塘里的秘密'],
      ['fireworks', '除夕'],
      ['lanterns', '最后一盏灯'],
    ],
  },
  {
    owner: 0,
    title: '葡萄日记',
    description: '一只猫的四季。',
    cover: 'window_cat',
    clips: [['koi', '它在看鱼']],
  },
  {
    owner: 1,
    title: '山里三天',
    description: '',
    cover: 'snow_cabin',
    clips: [
      ['campfire', '第一夜'],
      ['fireworks', '下山'],
    ],
  },
  {
    owner: 5,
    title: '雨夜出租车',
    description: '每一位乘客，都有一段没说完的话。',
    cover: 'rain_street',
    clips: [
      ['night_drive', '第一位乘客'],
      ['rain_neon', '开往旧城'],
      ['night_drive', '遗失的伞'],
      ['rain_neon', '同一个地址'],
      ['night_drive', '天亮以前'],
      ['sea_waves', '终点'],
    ],
  },
  {
    owner: 9,
    title: '海边小卖部',
    description: '卖汽水，也卖故事。',
    cover: 'palm_beach',
    stoppedAt: 1,
    clips: [
      ['sea_waves', '开门'],
      ['campfire', '停电那晚'],
      ['sea_waves', '远方来信'],
      ['fireworks', '夏天结束了'],
    ],
  },
  {
    owner: 14,
    title: '雪线以上',
    description: '四个人，一座没有名字的山。',
    cover: 'snow_peak',
    limitedIsOver: true,
    clips: [
      ['snow_night', '营地'],
      ['campfire', '火种'],
      ['snow_night', '风停了'],
      ['snow_night', '另一条路'],
      ['fireworks', '下山的人'],
    ],
  },
  {
    owner: 21,
    title: '外婆的小馆',
    description: '一道菜，一封信。',
    cover: 'dumplings',
    clips: [
      ['lanterns', '团圆'],
      ['koi', '池边的桌子'],
      ['campfire', '慢火'],
    ],
  },
  {
    owner: 26,
    title: '霓虹以下',
    description: '城市睡着以后，他们才醒来。',
    cover: 'city_night',
    clips: [
      ['rain_neon', '凌晨两点'],
      ['night_drive', '高架桥'],
      ['rain_neon', '暗号'],
    ],
  },
  {
    owner: 33,
    title: '月亮邮局',
    description: '寄给很久以前的自己。',
    cover: 'moon_bridge',
    clips: [
      ['lanterns', '第一封信'],
      ['snow_night', '查无此人'],
      ['sea_waves', '回信'],
      ['campfire', '没有邮票的人'],
      ['koi', '十五号信箱'],
      ['rain_neon', '寄往海边'],
      ['fireworks', '雪停以后'],
      ['night_drive', '一张旧车票'],
      ['lanterns', '猫也会等信'],
      ['snow_night', '迟到的生日'],
      ['sea_waves', '字迹'],
      ['campfire', '河灯'],
      ['koi', '两个地址'],
      ['rain_neon', '退回的明信片'],
      ['fireworks', '守夜人'],
      ['night_drive', '借来的钢笔'],
      ['lanterns', '烟花那天'],
      ['snow_night', '外婆的菜谱'],
      ['sea_waves', '空信封'],
      ['campfire', '夜班车'],
      ['koi', '最后一个邮差'],
      ['rain_neon', '月亮出来了'],
    ],
  },
];
