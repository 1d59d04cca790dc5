/*
 * Builds a vertical pager of live rooms and the scope of holders that everything on the page
 * shares. `LiveRoomPage` creates the `RoomPager` and the swipe lock, puts both into a new scope
 * inside the surrounding one, and the views below look them up there. Banners and a swipe guide
 * lie over the rooms while the pager's `open` is true. The guide answers a swipe by nudging the
 * strip of rooms, without changing the page itself.
 */
import { useEffect, useRef } from 'preact/hooks';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { HolderScope } from '#core/holder_scope.ts';
import type { RoomId } from '#data/ids.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { useAutoPip } from '#media/video/use_auto_pip.ts';
import { Platform } from '#platform/platform.ts';
import { PushedMessages } from '#realtime/pushed_messages.ts';
import { FeatureGuide, GuideStep } from '#shared/guide/feature_guide.ts';
import { FeatureGuideView } from '#shared/guide/feature_guide_view.tsx';
import { Telemetry } from '#telemetry/telemetry.ts';
import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { HolderProvider, useHolder, useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { usePastEnd } from '#ui_kit/lists/use_past_end.ts';
import { Pager } from '#ui_kit/pager/pager.tsx';
import { RoomBannerQueue } from '../banners/room_banner_queue.ts';
import { RoomBannerView } from '../banners/room_banner_view.tsx';
import { FeedSwipeLock } from './feed_swipe_lock.ts';
import './live_room_page.css';
import { type RenderMessages, RoomMessagesContext } from '../state/room_messages_context.ts';
import { texts } from '../texts.ts';
import { RoomOpenMode } from './room_open_mode.ts';
import { RoomPage } from './room_page.tsx';
import { RoomPager } from './room_pager.ts';

export interface LiveRoomPageProps {
  roomId: RoomId;
  /** The room's entry in the list that it was opened from. */
  entry?: FeedEntry;
  /**
   * Left out, it counts as `RoomOpenMode.link`.
   */
  mode?: RoomOpenMode;
  /** The key of the visit's telemetry, if it began where the room was opened. */
  visitKey?: string;
  /** Renders the person's private conversations over the room. */
  messages: RenderMessages;
}

/** The page of live rooms, one below the other. The person enters the room on screen. */
export function LiveRoomPage({ roomId, mode = RoomOpenMode.link, messages, ...opened }: LiveRoomPageProps) {
  const around = useHolderScope();
  const telemetry = useHolder(Telemetry);
  const rooms = useHolder(RemovableListState);
  const { connectivity } = useHolder(Platform);
  // `opened` carries the remaining props, `entry` and `visitKey`, along with the first room's id
  // and mode.
  const pager = useController(
    () => new RoomPager(rooms, { id: roomId, mode, ...opened }, telemetry, connectivity.restored),
  );
  const lock = useController(() => new FeedSwipeLock());
  // The pager and the lock go in as finished objects, so they have to be created above. The banner
  // queue comes from a factory that takes what it needs from `around`, the scope outside this
  // page.
  const holders = useController(() =>
    new HolderScope(around)
      .lend(RoomPager, pager)
      .lend(FeedSwipeLock, lock)
      .provide(
        RoomBannerQueue,
        () => new RoomBannerQueue(around.get(PushedMessages), around.get(AppSessionNotifier).userId),
      ),
  );
  const pastEnd = usePastEnd(rooms);
  // The count and the keys below come from this one snapshot, so they agree within a render. An
  // index without an item is its own key.
  const items = pager.items.value;
  useAutoPip();
  return (
    <HolderProvider scope={holders}>
      <div class="live-room-page">
        <RoomMessagesContext.Provider value={messages}>
          <Pager
            pages={pager.pages}
            count={items.length}
            axis="y"
            near={1}
            keepsVisited={false}
            locked={!lock.swipeEnabled.value}
            keyOf={(at) => items[at]?.id ?? at}
            renderPage={renderRoom}
            onPastEnd={pastEnd}
          />
        </RoomMessagesContext.Provider>
        <BehindDoor />
      </div>
    </HolderProvider>
  );
}

/**
 * Defined outside the component, so the pager gets the same function at every render.
 */
const renderRoom = (at: number) => <RoomPage at={at} />;

/** What lies over the rooms, except before a closed door. */
function BehindDoor() {
  // When `open` turns false, both views are unmounted, which also runs the cleanup of the guide's
  // effect.
  return useHolder(RoomPager).open.value ? (
    <>
      <RoomBannerView />
      <SwipeGuide />
    </>
  ) : null;
}

/** Shows new users once that they can swipe to other rooms. */
function SwipeGuide() {
  const guide = useHolder(FeatureGuide);
  const { items, pages } = useHolder(RoomPager);
  const mark = useRef<HTMLElement>(null);
  // With a single room there would be nothing to swipe to, so the guide waits for a second one as
  // well as for the layer to have entered.
  const ready = useLayer().entered.value && items.value.length > 1;
  useEffect(() => {
    if (!ready) return;
    const anchor = {
      element: () => mark.current,
      hint: texts.swipeHint,
      // Swiping upwards leads to the room below. At index 0 of three rooms, up gives 1 and the
      // strip moves; down gives -1, where there is no item, and nothing happens. `peek` reads the
      // values at the swipe, because the effect does not run again when they change.
      onSwipe: (upwards: boolean) => {
        const beside = pages.index.peek() + (upwards ? 1 : -1);
        if (items.peek()[beside]) showBeside(mark.current, upwards);
      },
    };
    // The step is registered with its anchor before it is shown. `stop` serves as the effect's
    // cleanup, when `ready` changes or the guide is unmounted.
    const stop = guide.register(GuideStep.swipeRooms, anchor);
    void guide.show([GuideStep.swipeRooms]);
    return stop;
  }, [ready]);
  return (
    <>
      <i ref={mark} class="swipe-guide" />
      <FeatureGuideView />
    </>
  );
}

/** Shows part of the room below or above for a moment. */
function showBeside(mark: Element | null, below: boolean): void {
  if (prefersReducedMotion()) return;
  // The fragments in between add no element, so the mark's parent is the page's own `div`, which
  // also contains the pager. If the markup changes and no strip is found, the optional calls below
  // do nothing.
  const rooms = mark?.parentElement?.querySelector('.pager > .strip');
  const aside = { transform: `translateY(${below ? -100 : 100}px)`, offset: 0.4, easing: 'ease-in-out' };
  // For the room below, the strip rises 100 pixels within the first 400 of 1000 ms, then returns.
  rooms?.animate([{ easing: 'cubic-bezier(0.4, 0, 0.2, 1)' }, aside, { transform: 'none' }], 1000);
  // The pager does not draw rooms that are out of sight.
  const drawn = { contentVisibility: 'visible' };
  // Two equal keyframes hold the value for the same 1000 ms as the nudge; afterwards the
  // stylesheet applies again.
  for (const room of rooms?.children ?? []) room.animate([drawn, drawn], 1000);
}
