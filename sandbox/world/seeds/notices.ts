import type { PhotoName, VideoName } from '../media_library.ts';

/** A message of a sender. The forms match the kinds of notices. */
export type NoticeContent =
  | { readonly text: string }
  /** `label` is the text of the link to the page, `when` replaces the time. */
  | {
      readonly title: string;
      readonly text: string;
      readonly page: string;
      readonly label?: string;
      readonly when?: string;
    }
  | { readonly photo: PhotoName }
  | { readonly video: VideoName }
  /** A kind that the application does not know. */
  | { readonly future: string };

export interface SeededSender {
  readonly title: string;
  /** The name of the sender's picture in `media/`. */
  readonly sign: string;
  /** What a tap on the sender opens: its messages, or the help page. */
  readonly leadsTo: 'messages' | 'help';
  /** The latest last. */
  readonly notices: readonly NoticeContent[];
  readonly minutesAgo: number;
  /** The minutes between two messages. */
  readonly every: number;
  readonly unread: number;
}

const places = ['湖边长椅', '灯笼巷口', '老码头', '山顶凉亭', '旧书店二楼', '河堤', '天台花园', '钟楼下'];
const doings = ['一起看日落', '交换旧书', '吃热汤面', '听民谣', '放风筝', '拍夜景'];

export const seededSenders: readonly SeededSender[] = [
  {
    title: '活动中心',
    sign: 'events',
    leadsTo: 'messages',
    minutesAgo: 12,
    every: 1500,
    unread: 3,
    notices: [
      { text: '欢迎来到廊灯。这里会告诉你附近正在发生什么。' },
      {
        title: '灯会怎么逛',
        text: '送一盏廊灯，房间里就会亮一点。等级越高，灯越亮。',
        page: 'gift_guide',
        label: '读一读',
        when: '长期有效',
      },
      { video: 'lanterns' },
      { future: '抽奖转盘' },
      { photo: 'fireworks' },
      { text: '灯会的路线图画好了，记得带一把伞 https://porchlight.example/map' },
      {
        title: '桂月灯会',
        text: '月亮圆的那几天，廊下每晚都点灯。猜灯谜、放河灯、喝桂花酒，带上想一起走的人。',
        page: 'activity',
      },
    ],
  },
  {
    title: '廊下小报',
    sign: 'bulletin',
    leadsTo: 'messages',
    minutesAgo: 190,
    every: 1440,
    unread: 0,
    notices: Array.from({ length: 46 }, (_, day) => ({
      text: `今晚七点，${places[day % places.length]}，${doings[day % doings.length]}。第${day + 1}期`,
    })),
  },
  {
    title: '帮助与反馈',
    sign: 'help',
    leadsTo: 'help',
    minutesAgo: 4300,
    every: 1,
    unread: 0,
    notices: [{ text: '有问题？我们都在' }],
  },
];
