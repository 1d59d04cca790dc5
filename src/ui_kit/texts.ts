/*
 * Gathers the wording that views read by key; some entries name buttons that tests look up by
 * text, so rewording `clear` breaks those.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  loading: '加载中',
  cancel: '取消',
  accept: '确定',
  actionFailed: '没有成功，请稍后再试',
  back: '返回',
  clear: '清除',
  showPassword: '显示密码',
  hidePassword: '隐藏密码',
  pullToRefresh: '下拉刷新',
  letGoToRefresh: '松开刷新',
  refreshing: '正在刷新',
  refreshed: '已刷新',
  refreshFailed: '刷新失败',
  moreFailed: '加载失败，点按重试',
  noMore: '没有更多了',
  nothingHere: '这里还什么都没有',
  loadFailed: '加载失败，请稍后再试',
  pictureFailed: '图片打不开',
  reload: '重新加载',
});
