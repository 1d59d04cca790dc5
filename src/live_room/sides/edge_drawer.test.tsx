/*
 * Drives an `EdgeDrawer` through swipe, tab and `needed`, and checks after each whether its
 * content can be used.
 */
import { expect, test } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { drag } from '#testing/drag.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { texts } from '../texts.ts';
import { EdgeDrawer } from './edge_drawer.tsx';

test('a swipe closes the drawer; its tab opens it again, and so does `needed`', async () => {
  const pushedAway = releaseAfterTest(new ValueHolder(false));
  const draw = (needed: boolean) => (
    <EdgeDrawer side="left" pushedAway={pushedAway} needed={needed}>
      <Pressable style={{ width: 100, height: 50 }}>灯会</Pressable>
    </EdgeDrawer>
  );
  const view = render(draw(false));
  // A closed drawer keeps its content in the document, so being there means having no `inert`
  // ancestor.
  const isThere = () => !view.getByText('灯会').element().closest('[inert]');
  const left = () => view.getByText('灯会').element().getBoundingClientRect().left;
  const push = async () => {
    await expect.poll(left).toBe(0); // the drawer has stopped moving
    // Drags 60 pixels to the left, starting inside the 100 by 50 child, which lies there once the
    // drawer rests at 0.
    await (await drag({ x: 80, y: 25 }, { x: 20, y: 25 })).lift();
  };
  await push();
  await expect.poll(isThere).toBe(false);
  await view.getByRole('button', { name: texts.expand }).click();
  await expect.poll(isThere).toBe(true);
  await push();
  await expect.poll(isThere).toBe(false);
  // The drawer was just swiped shut, so `needed` alone has to open it.
  render(draw(true));
  await expect.poll(isThere).toBe(true);
});
