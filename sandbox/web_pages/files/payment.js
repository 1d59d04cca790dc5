import { ask } from './bridge.js';
import { paymentWire as wire } from './wire.js';

const price = document.querySelector('#price');
const state = document.querySelector('#state');
const button = document.querySelector('#pay');

const about = Object.fromEntries(new URLSearchParams(location.search));
const order = await ask('order', about).catch(() => null);
if (order) {
  price.textContent = `${order[wire.price] / 100} 元`;
  button.disabled = false;
} else {
  price.textContent = '订单不存在或已支付';
  button.remove();
}

button.addEventListener('click', async () => {
  button.disabled = true;
  const paid = await ask('pay', { [wire.orderId]: order[wire.orderId] }).catch(() => null);
  state.textContent = paid ? '支付成功，金币已经到账。请回到廊灯。' : '没有成功，请稍后再试。';
  if (paid) button.remove();
  button.disabled = false;
});
