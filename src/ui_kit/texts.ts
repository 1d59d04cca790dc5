import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  loading: '加载中',
  back: '返回',
  clear: '清除',
  showPassword: '显示密码',
  hidePassword: '隐藏密码',
});
