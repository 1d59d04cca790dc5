/*
 * Holds the wording of the room cards and tags; `fillText` replaces `{name}` in the topic.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  inContest: '连线中',
  boxes: '有福袋',
  popular: '热门',
  live: '正在直播',
  voice: '语音',
  enter: '进房间',
  topic: '#{name}',
});
