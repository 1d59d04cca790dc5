/*
 * Turns a carousel of five cards by one step, then adds cards on both sides and checks that the
 * middle one has not changed.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { newUserProfile } from '#data/people/user_profile.ts';
import { render } from '#testing/render.tsx';
import { ItemCarousel } from './item_carousel.tsx';

const author = newUserProfile({ id: '7', displayName: '小雨' });
/**
 * Each letter becomes the id of one card.
 */
const carousel = (ids: string) => {
  const items = [...ids].map((id) => ({
    id,
    imageUrl: '',
    caption: `作品${id}`,
    author,
    count: 0,
    kind: null,
  }));
  return <ItemCarousel items={items} height={200} onPress={() => {}} />;
};
const middle = () => document.elementFromPoint(214, 100)?.closest('button')?.ariaLabel;

test('the card in the middle stays there when others come before and after it', async () => {
  const view = render(carousel('abcde'));
  // One step back from the first card wraps round to the last, e.
  await userEvent.wheel(view.getByRole('button', { name: '作品a' }), { delta: { x: -60 } });
  await expect.poll(middle).toBe('小雨 作品e');
  render(carousel('xabcdefgh'));
  // Not polled: the layout effect must have placed the card already.
  expect(middle()).toBe('小雨 作品e');
});
