/*
 * Renders the cards in boxes of a fixed width and measures the real layout. The host has a long
 * name and a label, so space is tight, and the tests check that the name stays whole while the
 * marks give way.
 */
import { expect, test } from 'vitest';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { readCurrentUserProfile } from '#data/people/current_user_profile.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { currentUserWire as wire } from '#data/people/wire.ts';
import { type FeedEntry, FeedEntryKind } from '#data/rooms/feed_entry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { ItemGridCard, ItemRowCard } from './room_cards.tsx';

/**
 * The host carries only the label id 3. Its text comes from these settings, which are lent through
 * `CurrentUserStore`.
 */
const settings = readCurrentUserProfile({ [wire.labels]: [{ [wire.id]: 3, [wire.text]: '夜猫子' }] });
const displayName = '晚风里的小灯笼匠人';
const equipped = { labelId: 3, badgeId: null, avatarFrameId: null, bubbleId: null };
/**
 * Category and `tagged` are set, contest and boxes are not, so there are exactly two marks to fit.
 * `ItemRowCard` shows marks only if `tagged` is true.
 */
const room: FeedEntry = {
  id: '9001',
  host: newUserProfile({ id: '7', displayName, equipped }),
  kind: FeedEntryKind.video,
  title: null,
  coverUrl: null,
  audienceCount: 20,
  category: '聊天',
  categoryIndex: 0,
  inContest: false,
  hasBoxes: false,
  topicId: null,
  tagged: true,
};

function place(card: typeof ItemGridCard | typeof ItemRowCard, width: number) {
  // The cast lets one call serve both cards: `ItemGridCard` does not read the extra `onHost`.
  const Card = card as typeof ItemRowCard;
  const holders = releaseAfterTest(new HolderScope())
    .lend(CurrentUserStore, { profile: new ValueHolder(settings) } as never)
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never);
  const view = render(
    <HolderProvider scope={holders}>
      <div style={{ width }}>
        <Card room={room} onPress={() => {}} onHost={() => {}} />
      </div>
    </HolderProvider>,
  );
  const name = view.getByText(displayName).element();
  // Text that is cut off makes `scrollWidth` larger than `clientWidth`, so this checks the whole
  // name for each card and width.
  expect(name.scrollWidth).toBe(name.clientWidth);
  return view.element();
}

test('a label takes nothing from the host’s name', () => {
  const card = place(ItemGridCard, 180);
  expect(card.textContent).toContain('夜猫子');
});

test.each([
  [420, ['聊天', '热门']],
  [360, ['聊天']],
  [310, []],
])('in a row of %s px, the marks that do not fit beside the name are left out', (width, fitting) => {
  const marks = place(ItemRowCard, width).querySelector('.room-marks')!;
  const { bottom } = marks.getBoundingClientRect();
  // Marks that do not fit are still in the document but lie below the bottom edge of the strip, so
  // they are told apart by position. The last mark goes first: at 360 px only the category is
  // left.
  const seen = [...marks.children].filter((mark) => mark.getBoundingClientRect().top < bottom);
  expect(seen.map((mark) => mark.textContent)).toEqual(fitting);
});
