/*
 * Checks the order in which HomePopupQueue hands out popups, using small named objects instead of
 * real popup contents. Each case adds all its popups first and then closes whatever is current
 * until nothing is left.
 */
import { expect, test } from 'vitest';
import { type HomePopupKind, HomePopupQueue } from './home_popup_queue.ts';

interface Popup {
  readonly kind: HomePopupKind;
  readonly name: string;
}

/** The first popup of the kind `update` is named `update1`. */
function popup(name: string): Popup {
  // Cutting off the last character gives the key, as in "notice1" to "notice", so the number must
  // be a single digit.
  const kinds = { link: 'linkNotice', notice: 'userNotice', update: 'appUpdate', urgent: 'urgent' } as const;
  return { kind: kinds[name.slice(0, -1) as keyof typeof kinds], name };
}

test.each([
  ['the first one at once, then by priority', 'notice1 notice2 update1', 'notice1 update1 notice2'],
  ['the latest of a kind first', 'link1 link2 link3', 'link1 link3 link2'],
  ['an urgent one at once; the replaced one returns', 'notice1 link1 urgent1', 'urgent1 notice1 link1'],
  ['urgent ones one after another', 'urgent1 urgent2 update1', 'urgent1 urgent2 update1'],
])('shows %s', (_, added, shown) => {
  const queue = new HomePopupQueue<Popup>();
  for (const name of added.split(' ')) queue.add(popup(name));
  const order: string[] = [];
  // Closing the current popup moves the queue on. After notice1, link1 and urgent1 it yields
  // urgent1, notice1, link1, then null, which ends the loop.
  for (let next = queue.current.value; next; next = queue.current.value) {
    order.push(next.name);
    queue.close(next);
  }
  expect(order.join(' ')).toBe(shown);
});

test('closing a popup twice does not close another one', () => {
  const queue = new HomePopupQueue<Popup>();
  const [first, second] = [popup('notice1'), popup('notice2')];
  queue.add(first);
  queue.add(second);
  queue.close(first);
  queue.close(first);
  expect(queue.current.value).toBe(second);
});
