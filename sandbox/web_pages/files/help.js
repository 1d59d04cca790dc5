import { ask, session } from './bridge.js';
import { helpWire } from './wire.js';

const person = JSON.parse(new URLSearchParams(location.search).get(helpWire.person) ?? '{}');
const greet = (name) => {
  if (name) document.querySelector('#greeting').textContent = `${name}，有什么可以帮您？`;
};
greet(person[helpWire.name]);
// The link in the menu contains no person. The application then says who is signed in.
if (!person[helpWire.userId]) {
  session.then(async (signedIn) => {
    person[helpWire.userId] = signedIn?.userId;
    if (signedIn) greet((await ask('me'))?.name);
  });
}

const form = document.querySelector('form');
const message = form.querySelector('textarea');
const button = form.querySelector('button');
message.value = person[helpWire.subject] ?? '';
const look = () => {
  button.disabled = message.value.trim() === '';
};
message.addEventListener('input', look);
addEventListener('pageshow', look); // after Back the browser restores the text later than this script runs
look();

let height = innerHeight;
addEventListener('resize', () => {
  const { top, bottom } = message.getBoundingClientRect();
  const inSight = bottom > 0 && top < height; // otherwise the person has scrolled away from it
  const lower = innerHeight < height; // an opening keyboard may cover the field
  height = innerHeight;
  if (lower && inSight && document.activeElement === message) message.scrollIntoView({ block: 'nearest' });
});

form.addEventListener('submit', async (event) => {
  event.preventDefault();
  button.disabled = true;
  const sent = await ask('feedback', {
    userId: person[helpWire.userId],
    text: message.value,
    application: [helpWire.product, helpWire.platform, helpWire.version]
      .flatMap((key) => person[key] ?? [])
      .join(' '),
  }).catch(() => null);
  if (!sent) {
    button.textContent = '没有发出去，请再试一次';
    button.disabled = false;
    return;
  }
  message.value = '';
  button.textContent = '收到了，谢谢您';
});
