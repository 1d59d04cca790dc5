/*
 * Chinese wording for the boxes. `{person}` is filled by `fillText`; `wantBoxes` is not a label
 * but the message sent to the chat.
 */
import { textTable } from '#core/text_table.ts';

export const texts = textTable({
  title: '惊喜宝箱',
  finds: '谁开到了什么',
  noFinds: '还没有人打开过',
  finder: '谁',
  thing: '开到',
  count: '数量',
  reload: '刷新',
  askForBoxes: '找{person}要福袋',
  host: '主播',
  wantBoxes: '主播，发个福袋吧',
  label: '全场福利',
  open: '打开',
  claimed: '已打开',
  waiting: '等一等',
  soon: '马上开启',
  ready: '人人有份',
  stay: '留在直播间，一起等它打开',
  tapToOpen: '点一下，打开宝箱',
  inWallet: '金币已放进你的钱包',
  close: '关闭',
});
