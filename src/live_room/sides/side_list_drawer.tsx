/*
 * Shows a side panel with the followed rooms, which opens through the imperative handle or by a
 * pull on the room itself. Two states are kept apart: `open` decides the position, the blocking of
 * what lies behind and the held banners, while `filled` decides whether the list is rendered.
 * Opening sets both; closing clears only `open`, and the end of the panel's transition then clears
 * `filled`. During a pull the panel is moved by inline styles, without a render for each movement.
 */
import type { Ref } from 'preact';
import { useImperativeHandle, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { ItemOwnerTile } from '#shared/rooms/room_cards.tsx';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { useDrag } from '#ui_kit/controls/follow_drag.ts';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { headerBarHeight } from '#ui_kit/frame/screen_metrics.ts';
import { textStyles } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useOverlay } from '#ui_kit/layers/use_overlay.ts';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { useHeldBanners } from '../banners/room_banner_queue.ts';
import { RoomPager } from '../page/room_pager.ts';
import './side_list_drawer.css';
import { texts } from '../texts.ts';

export interface SideListDrawerHandle {
  open(): void;
  close(): void;
}

/**
 * Pixels of travel between closed and open: a shift of 0 is fully in view, a shift of 140 fully
 * out.
 */
const WIDTH = 140;

/** A drawer with live rooms of followed people. A swipe to the left anywhere below the header pulls it in. */
export function SideListDrawer({
  handle,
  onRoomTap,
}: {
  handle: Ref<SideListDrawerHandle>;
  onRoomTap: (room: FeedEntry) => void;
}) {
  const panel = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  /** The content is rendered while any of it can be visible: also during a pull and while it closes. */
  const [filled, fill] = useState(false);
  // Both are set together, so the content is already there when the panel starts to move.
  const show = () => {
    fill(true);
    setOpen(true);
  };
  // The empty dependency list is enough, since the methods use only state setters, and those stay
  // the same between renders.
  useImperativeHandle(handle, () => ({ open: show, close: () => setOpen(false) }), []);
  const overlay = useRef<HTMLDivElement>(null);
  useOverlay(overlay, open ? () => setOpen(false) : undefined);
  useHeldBanners(open);
  // A pull fills the panel at its beginning, though `open` changes only at the release.
  usePull(panel, open, { seen: () => fill(true), turn: setOpen });
  // Transitions of children bubble up to the panel, so its end handler compares the target; an end
  // that arrives while the drawer is open must not remove the content.
  return (
    <div ref={overlay} class={filled ? 'side-list seen' : 'side-list'}>
      {open && (
        <button type="button" class="drawer-beside" aria-label={texts.close} onClick={() => setOpen(false)} />
      )}
      <div
        ref={panel}
        class={open ? 'side-drawer open' : 'side-drawer'}
        inert={!open}
        onTransitionEnd={({ target, currentTarget }) => !open && target === currentTarget && fill(false)}
      >
        {filled && <FollowedRooms onRoomTap={onRoomTap} onNext={() => setOpen(false)} />}
      </div>
    </div>
  );
}

function FollowedRooms({ onRoomTap, onNext }: { onRoomTap: (room: FeedEntry) => void; onNext: () => void }) {
  const rooms = useHolder(RemovableListState);
  const pager = useHolder(RoomPager);
  return (
    <>
      <Text as="h2" align="center" {...textStyles.title} size="large">
        {texts.followedRooms}
      </Text>
      <RefreshList
        list={rooms.followed}
        keyOf={({ id }) => id}
        renderItem={(room) => <ItemOwnerTile room={room} onPress={() => onRoomTap(room)} />}
        gap={10}
        margin={10}
        footer={<span />}
        empty={<EmptyStateView message={texts.nobodyLive} />}
      />
      <PrimaryButton
        label={texts.nextRoom}
        width={105}
        height={32}
        labelStyle={{ size: 'body', weight: 500 }}
        onPress={() => {
          // Closes the drawer before the pager moves on.
          onNext();
          pager.goToNextRoom();
        }}
      />
    </>
  );
}

/** Opens the drawer when it is released half-way. An open one stays open after a small movement. */
function usePull(
  panel: { readonly current: HTMLElement | null },
  open: boolean,
  { seen, turn }: { seen: () => void; turn: (open: boolean) => void },
): void {
  const room = useRef<HTMLElement>(null);
  // The gesture is followed on the whole room, as a closed panel is out of reach. The component
  // therefore has to be rendered inside a `.room-view` element.
  useLayoutEffect(() => {
    room.current = panel.current!.closest<HTMLElement>('.room-view');
  }, []);
  // The shift for a finger's distance, kept within 0 to 140. Closed, a pull of -50 gives 140 - 50
  // = 90; open, a push of 30 gives 30, and a further pull to the left stays at 0.
  const place = (distance: number) => Math.min(WIDTH, Math.max(0, (open ? 0 : WIDTH) + distance));
  useDrag(room, {
    axis: 'x',
    bothWays: open,
    backwards: true,
    // An open drawer can be dragged from any point. A closed one leaves touches on the header, the
    // edge drawer and the phrases to those parts.
    canBegin({ clientY, target }) {
      if (open) return true;
      const { top } = room.current!.getBoundingClientRect(); // in a high window, not at its top
      return clientY - top > headerBarHeight() && !(target as Element).closest('.edge-drawer, .phrases');
    },
    begun: seen,
    // Without a transition the panel keeps up with the finger instead of trailing behind it.
    moved({ x }) {
      const { style } = panel.current!;
      style.transition = 'none';
      style.transform = `translateX(${place(x)}px)`;
    },
    // The inline values outrank the style sheet, so they must go before the class can place the
    // panel and animate the rest of the way.
    ended({ x }) {
      const { style } = panel.current!;
      style.removeProperty('transition');
      style.removeProperty('transform');
      // The visible part of the panel. Closed and pulled by 70, it is 1 - 70 / 140 = 0.5, which
      // opens. Open and pushed by 50, it is about 0.64 and stays open; pushed by 60, it is about
      // 0.57 and closes.
      const share = 1 - place(x) / WIDTH;
      turn(open ? share > 0.6 : share >= 0.5);
    },
  });
}
