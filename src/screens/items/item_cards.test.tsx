/*
 * Lays out a cover card 140 px wide with a short and a long name, and checks where the badges end
 * up: on the name's line if both fit, otherwise under it.
 */
import { expect, test } from 'vitest';
import { Gender, newUserProfile } from '#data/people/user_profile.ts';
import { render } from '#testing/render.tsx';
import { ContentCoverCard } from './item_cards.tsx';

test.each([
  ['小雨', 'beside'],
  ['晚风里的灯笼匠人', 'below'],
])('the badges of %s stand %s the whole name', (displayName, place) => {
  const author = newUserProfile({
    id: '7',
    displayName,
    gender: Gender.female,
    birthday: new Date(2000, 0, 1),
  });
  const item = { id: 'a', imageUrl: '', caption: '', author, count: 0, kind: null };
  const view = render(
    <div style={{ width: 140, height: 200 }}>
      <ContentCoverCard item={item} onPress={() => {}} />
    </div>,
  );
  const name = view.getByText(displayName).element();
  const badges = view.element().querySelector('.user-badges')!.getBoundingClientRect();
  // Text that is cut off would make scrollWidth the larger of the two.
  expect(name.scrollWidth).toBe(name.clientWidth);
  expect(badges.top >= name.getBoundingClientRect().bottom).toBe(place === 'below');
});
