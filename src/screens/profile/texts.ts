import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  followStart: '选几位感兴趣的人',
  skip: '跳过',
  userId: 'ID：{id}',
  otherPeople: '换一批',
  follow: '选好了（{count}）',
});
