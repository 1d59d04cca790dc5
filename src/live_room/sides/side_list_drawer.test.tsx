/*
 * Drives the drawer in a browser, first through its handle and the Escape key, then with drags and
 * a click beside the panel. After each step one probe tells whether the button behind is inert and
 * whether the focus is inside the drawer; the two are expected to change together.
 */
import { createRef } from 'preact';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { END_OF_LIST, PagedList } from '#core/paged_list.ts';
import { drag } from '#testing/drag.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { RoomPager } from '../page/room_pager.ts';
import { texts } from '../texts.ts';
import { SideListDrawer, type SideListDrawerHandle } from './side_list_drawer.tsx';

test('the open drawer blocks the room behind it, and can be pulled in from anywhere below the header', async () => {
  // A single empty page that ends the list, so the content settles without any request.
  const rooms = { followed: new PagedList({ load: async () => ({ items: [], next: END_OF_LIST }) }) };
  const holders = releaseAfterTest(new HolderScope())
    .lend(RemovableListState, rooms as never)
    .lend(RoomPager, {} as never);
  const handle = createRef<SideListDrawerHandle>();
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <div class="room-view" style={{ position: 'absolute', inset: 0 }}>
          <button type="button">礼物</button>
          <SideListDrawer handle={handle} onRoomTap={vi.fn()} />
        </div>
      </LayerHost>
    </HolderProvider>,
  );
  const gifts = view.getByText('礼物').element() as HTMLElement;
  // Reads the page afresh at each call, so that `expect.poll` can wait for the render and the
  // focus move.
  const open = () => [gifts.inert, document.querySelector('.side-list')!.contains(document.activeElement)];
  // The focus starts on the button behind, because closing has to bring it back there.
  gifts.focus();
  handle.current!.open();
  await expect.poll(open).toEqual([true, true]);
  await userEvent.keyboard('{Escape}');
  await expect.poll(open).toEqual([false, false]);
  expect(document.activeElement).toBe(gifts);

  const room = document.querySelector<HTMLElement>('.room-view')!;
  // With the room's top at 500 a touch at y 600 is 100 pixels into the room; with the top back at
  // 0 the same touch is 600 pixels in and may pull.
  room.style.top = '500px'; // the finger is on the room's header
  await (await drag({ x: 220, y: 600 }, { x: 100, y: 600 })).lift();
  expect(open()).toEqual([false, false]);
  room.style.top = '0';
  (await drag({ x: 220, y: 600 }, { x: 100, y: 600 })).lift();
  await expect.poll(open).toEqual([true, true]);
  // The click lands near the left end of the close button, away from the panel at the right.
  await view.getByRole('button', { name: texts.close }).click({ position: { x: 50, y: 400 } });
  await expect.poll(open).toEqual([false, false]);
});
