import { ask, onStepBack, tell } from './bridge.js';
import { bridge } from './wire.js';

const shelf = document.querySelector('#shelf');
const balance = document.querySelector('#balance');
const sheet = document.querySelector('dialog');
const [name, about, button] = sheet.children;

function labelOf({ text, color }, element = document.createElement('span')) {
  element.textContent = text;
  element.className = 'label';
  element.style.color = color;
  return element;
}

const stateOf = ({ worn, owned, price }) => (worn ? '佩戴中' : owned ? '已拥有' : `${price} 金币`);

function show({ coins, labels }) {
  balance.textContent = `您有 ${coins} 金币`;
  shelf.replaceChildren(
    ...labels.map((label) => {
      const goods = document.createElement('button');
      const state = document.createElement('span');
      state.className = 'price';
      state.textContent = stateOf(label);
      goods.className = 'goods';
      goods.append(labelOf(label), state);
      goods.addEventListener('click', () => open(label, coins));
      return goods;
    }),
  );
}

function open(label, coins) {
  const missing = label.owned ? 0 : label.price - coins;
  labelOf(label, name);
  about.textContent = label.about;
  button.disabled = label.worn || missing > 0;
  button.textContent =
    missing > 0
      ? `还差 ${missing} 金币`
      : label.worn
        ? '佩戴中'
        : label.owned
          ? '佩戴'
          : `用 ${label.price} 金币买下`;
  button.onclick = async () => {
    button.disabled = true;
    const answer = await ask('wear', { id: label.id }).catch(() => null);
    if (!answer?.done) {
      button.textContent = '没有成功，再试一次';
      button.disabled = false;
      return;
    }
    tell(bridge.changed);
    onStepBack(); // the sheet tells only later that it is closed
    sheet.close();
    show(answer);
  };
  sheet.showModal();
  onStepBack(() => sheet.close());
}

sheet.addEventListener('close', () => onStepBack());
sheet.addEventListener('click', ({ target }) => target === sheet && sheet.close());

// Reloads whenever the page becomes visible, because the person may have bought coins meanwhile.
new IntersectionObserver(async ([page]) => {
  const goods = page.isIntersecting && (await ask('labels').catch(() => null));
  if (goods) show(goods);
}).observe(document.body);
