/*
 * Gives the Chinese wording for choosing, cropping, uploading and deleting avatar pictures;
 * `{limit}` marks where the greatest number of own pictures goes.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  cancel: '取消',
  done: '完成',

  avatar: '更换头像',
  cropAvatar: '裁剪头像',
  presets: '推荐头像',
  anotherSet: '换一批',
  ownPictures: '我的照片',
  ownLimit: '最多保存{limit}张照片',
  addPicture: '添加照片',
  choosePicture: '选择照片',
  deletePicture: '删除照片',
  askDeletePicture: '确定删除这张照片吗？',
  use: '使用',
  uploading: '上传中',
  saving: '保存中',
  uploadFailed: '失败，重试',
});
