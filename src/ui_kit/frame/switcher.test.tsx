/*
 * Numbers each mounted `Face` from a shared counter, so that the text tells whether `Switcher`
 * kept a face or made it anew.
 */
import { useState } from 'preact/hooks';
import { expect, test } from 'vitest';
import { render } from '#testing/render.tsx';
import { Switcher } from './switcher.tsx';

let made = 0;
function Face({ name }: { name: string }) {
  const [number] = useState(() => ++made);
  return (
    <p>
      {name}
      {number}
    </p>
  );
}
const face = (name: string) => (
  <Switcher show={name} ms={80}>
    <Face name={name} />
  </Switcher>
);

test('the old content stays unchanged while it fades out, below the new one', async () => {
  made = 0;
  const view = render(face('播放'));
  render(face('暂停'));
  const [last, next] = ['播放1', '暂停2'].map((text) => view.getByText(text).element());
  // Equal tops show that the two overlap in one grid cell.
  expect(last?.getBoundingClientRect().top).toBe(next?.getBoundingClientRect().top);
  await expect.element(view).toMatchTextContent(/^暂停2$/);
  // The same `show` keeps the turn, and so the key: a remounted face would read 暂停3.
  render(face('暂停'));
  await expect.element(view).toMatchTextContent(/^暂停2$/);
});
