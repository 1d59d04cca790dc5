import { bridge } from './wire.js';

/** Speaks with the application around the page. Outside of it, in a browser, nobody listens. */
const inside = parent !== window;
let stepBack;
let takeSession;

export function tell(head, rest = '') {
  if (inside) parent.postMessage(head + bridge.separator + rest, '*');
}

/** Who is signed in, as `{ userId, token }`, or null. */
export const session = new Promise((resolve) => {
  takeSession = resolve;
  if (!inside) resolve(null);
});

/** Back runs the action in place of leaving the page, until this is called with nothing. */
export function onStepBack(action) {
  stepBack = action;
}

/** Asks the service, in the name of the signed-in person if there is one; null when it does not answer. */
export async function ask(question, about = {}) {
  const { token = '' } = (await session) ?? {};
  const answer = await fetch(`api/${question}`, {
    method: 'POST',
    headers: { authorization: token },
    body: JSON.stringify(about),
  });
  return answer.ok ? answer.json() : null;
}

function introduce() {
  tell(bridge.title, document.title);
  tell(bridge.height, document.documentElement.scrollHeight);
}

addEventListener('message', ({ source, data }) => {
  if (source !== parent || typeof data !== 'string') return;
  const [head, ...rest] = data.split(bridge.separator);
  if (head === bridge.hello) introduce();
  if (head === bridge.stepBack) {
    tell(bridge.steppedBack, stepBack ? '1' : '0');
    stepBack?.();
  }
  if (head === bridge.session) takeSession(JSON.parse(rest.join(bridge.separator)));
});

// Links to other places are the application's to open, and so is a page that wants to stand alone.
addEventListener('click', (event) => {
  const link = event.target.closest?.('a[href]');
  if (!inside || !link || (link.origin === location.origin && !link.target)) return;
  event.preventDefault();
  tell(bridge.open, link.href);
});

addEventListener('load', () => tell(bridge.progress, 100));
addEventListener('pagehide', () => tell(bridge.progress, 10));
new ResizeObserver(introduce).observe(document.body);

tell(bridge.progress, 70);
tell(bridge.session);
introduce();
