import { bridge } from './wire.js';

/** The messages to the application around the page. Without effect when the page is open in a browser. */
const inside = parent !== window;
let stepBack;
let takeSession;

export function tell(head, rest = '') {
  if (inside) parent.postMessage(head + bridge.separator + rest, '*');
}

/** The session as `{ userId, token }`, or null while nobody is signed in. */
export const session = new Promise((resolve) => {
  takeSession = resolve;
  if (!inside) resolve(null);
});

/** Makes Back run the action in place of leaving the page. Call it without an action to undo that. */
export function onStepBack(action) {
  stepBack = action;
}

/** Sends a request to the service, with the session if there is one. Resolves to null if it is refused. */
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

// The application opens links to other sites and links with a `target`.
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
