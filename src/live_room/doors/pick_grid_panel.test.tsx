/*
 * Checks that the grid of other rooms swaps only the tile whose room has closed. The test replaces
 * the list behind the grid and compares the names on the tiles before and after.
 */
import { expect, test } from 'vitest';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { profileWire } from '#data/people/wire.ts';
import { type FeedEntry, readFeedEntry } from '#data/rooms/feed_entry.ts';
import { feedEntryWire } from '#data/rooms/wire.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { PickGridPanel } from './pick_grid_panel.tsx';

/**
 * The id also serves as the user id and as part of the name, so a tile can be matched to its room
 * by its text.
 */
const room = (id: string) =>
  readFeedEntry({
    [feedEntryWire.roomId]: id,
    [feedEntryWire.kind]: 0,
    [profileWire.userId]: id,
    [profileWire.displayName]: `主播${id}`,
  });

test('a closed room is replaced, the others keep their places', async () => {
  const firstList = new ValueHolder<readonly FeedEntry[]>('12345'.split('').map(room));
  // Only `firstList` is lent in place of the whole state, hence the cast.
  const holders = releaseAfterTest(new HolderScope()).lend(RemovableListState, { firstList } as never);
  const view = render(
    <HolderProvider scope={holders}>
      <PickGridPanel besides="5" onRoomTap={() => {}} />
    </HolderProvider>,
  );
  const names = () =>
    view
      .getByRole('button', { name: /主播/ })
      .elements()
      .map((tile) => tile.textContent);
  // Room 5 is left out by `besides`, so three of the remaining four are shown.
  await expect.poll(names).toHaveLength(3);
  const [first, gone, last] = names();
  // The one room of the four that got no tile.
  const left = ['主播1', '主播2', '主播3', '主播4'].find((name) => ![first, gone, last].includes(name));
  // Room 6 goes in front, which would shift the tiles if the grid simply took the list's order.
  firstList.value = [room('6'), ...firstList.value.filter(({ host }) => host.displayName !== gone)];
  await expect.poll(() => names()[1]).not.toBe(gone);
  // The free place may go to either unused room; the first and last tile must not move.
  expect(names()).toEqual([first, expect.stringMatching(`${left}|主播6`), last]);
});
