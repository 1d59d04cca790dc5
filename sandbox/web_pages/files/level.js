import { ask } from './bridge.js';

const VIP_LEVEL = 31;
const me = await ask('me');
if (me) {
  document.querySelector('#level').textContent = `${me.name}，现在 ${me.level} 级`;
  const missing = VIP_LEVEL - me.level;
  document.querySelector('#next').textContent =
    missing > 0 ? `再升 ${missing} 级，就是会员了。` : '您已经是会员，谢谢一路相伴。';
}
