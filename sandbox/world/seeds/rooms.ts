interface SeededRoom {
  /** The host's index in the list of people. */
  readonly host: number;
  readonly title: string;
  readonly category: '聊天' | '音乐' | '户外' | '美食' | '手艺' | '';
  /** Without a cover the service sends an empty address. */
  readonly hasCover?: false;
}

export const seededRooms: readonly SeededRoom[] = [
  {
    host: 59,
    title: '深夜电台 · 今晚点歌',
    category: '音乐',
  },
  {
    host: 11,
    title: '打烊后的咖啡馆',
    category: '聊天',
  },
  {
    host: 1,
    title: '海边直播，只有浪声',
    category: '户外',
  },
  {
    host: 8,
    title: '重庆火锅底料现场炒',
    category: '美食',
  },
  {
    host: 2,
    title: '逛灯会啦',
    category: '户外',
  },
  {
    host: 13,
    title: '拉坯两小时，杯子一个',
    category: '手艺',
  },
  {
    host: 21,
    title: '今天也在练琴',
    category: '音乐',
  },
  {
    host: 5,
    title: '雪夜围炉',
    category: '聊天',
  },
  {
    host: 14,
    title: '营地的火不灭',
    category: '户外',
  },
  {
    host: 17,
    title: '烟花倒计时',
    category: '户外',
  },
  {
    host: 6,
    title: '苏州园林慢走',
    category: '聊天',
  },
  {
    host: 52,
    title: '',
    category: '',
    hasCover: false,
  },
  {
    host: 44,
    title: '雪山脚下，手机横着放',
    category: '户外',
  },
  {
    host: 22,
    title: '修一块1962年的表',
    category: '手艺',
  },
];

/** The lines that people say in rooms. */
export const roomLines: readonly string[] = [
  '晚上好呀',
  '来了来了',
  '今天好热闹',
  '主播吃饭了吗',
  '这个好听',
  '前排',
  '哈哈哈哈',
  '从昨天等到现在',
  '可以点歌吗？',
  '声音刚刚好',
  '第一次来，大家好',
  '这里好安静，喜欢',
  '刚下班，进来坐坐',
  '外面下雨了',
  '画面好美',
  '再来一次！',
  '谢谢主播',
  '我先去洗澡，马上回来',
  '有人也是杭州的吗',
  '想起小时候了',
  '关注了',
  '今天是我生日',
  '生日快乐！',
  '晚安，明天见',
];

/** The lines that the service says in every room from time to time. */
export const serviceLines: readonly { readonly text: string; readonly page?: string }[] = [
  { text: '桂月灯会开始了，去看看今晚的节目单', page: 'activity' },
  { text: '文明发言，不要把钱转给直播间里认识的人' },
  { text: '第一次送礼物？这里有一份说明', page: 'gift_guide' },
];
