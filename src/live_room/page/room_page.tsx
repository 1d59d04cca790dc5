import { useComputed } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { fillText } from '#core/text_table.ts';
import { findRoomVideo, ShownPlayer } from '#media/video/shown_player.ts';
import { useCovered } from '#media/video/use_out_of_sight.ts';
import { VideoPlayerRegistry } from '#media/video/video_player_registry.ts';
import { isRefusal } from '#net/gateway.ts';
import { texts as sharedTexts } from '#shared/texts.ts';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Center } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { HolderProvider, useHolder, useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers, useNestedLayers, usePageTitle } from '#ui_kit/layers/use_layers.ts';
import { useHeldBanners } from '../banners/room_banner_queue.ts';
import { ClosedRoom, PaidRoom } from '../doors/closed_doors.tsx';
import type { RoomDoor } from '../doors/room_door.ts';
import { RoomEntrance } from '../doors/room_entrance.ts';
import { useRemovalNotice } from '../doors/use_removal_notice.tsx';
import { useRoomDoor } from '../doors/use_room_door.ts';
import { RoomGiftAnimation } from '../gifts/room_gift_effects.tsx';
import { enterRoom } from '../state/enter_room.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import { RoomStage } from '../video/room_stage.tsx';
import { useSwipeLock } from './feed_swipe_lock.ts';
import { RoomLayers } from './room_layers.tsx';
import './room_page.css';
import { type RoomPageItem, RoomPager } from './room_pager.ts';
import { RoomView } from './room_view.tsx';

/** One page of the room pager: the picture, and the room's views while the person is in it. */
export function RoomPage({ at }: { at: number }) {
  const pager = useHolder(RoomPager);
  // A room's index may change, but a page always shows the same room.
  const item = useMemo(() => pager.items.peek()[at], []);
  return item ? <ShownRoom item={item} at={at} /> : null;
}

function ShownRoom({ item, at }: { item: RoomPageItem; at: number }) {
  const pager = useHolder(RoomPager);
  const here = pager.current.value.id === item.id;
  const door = useRoomDoor(item.id, { outside: !here });
  // A room that has ended closes only once the person has swiped on: until then they can stay.
  useEffect(() => {
    if (!here) void door.load();
  }, [here]);
  const state = door.state.value;
  const open = state.kind === 'open';
  useEffect(() => {
    if (here) pager.open.value = open;
  }, [here, open]);
  const host = item.entry?.host ?? ('host' in state ? state.host : undefined);
  usePageTitle(here && host ? fillText(sharedTexts.roomOf, { name: host.displayName ?? '' }) : undefined);
  const enters = open || state.kind === 'opening';
  const media = useRoomMedia(item, at, enters);
  return (
    <div class="room-page">
      <RoomStage media={media} coverUrl={item.entry?.coverUrl ?? host?.avatarUrl} />
      {state.kind === 'priced' && (
        <PaidRoom price={state.price} host={state.host} entry={item.entry} pay={(price) => door.pay(price)} />
      )}
      {state.kind === 'closed' && (
        <ClosedRoom roomId={item.id} message={state.message} reload={() => door.load()} />
      )}
      {enters && here && <PresentRoom item={item} media={media} door={door} />}
    </div>
  );
}

/**
 * Plays a room's video while any of it is visible, with sound only in the current room. Pauses under another
 * page.
 */
function useRoomMedia(item: RoomPageItem, at: number, open: boolean): RoomMediaController {
  const pager = useHolder(RoomPager);
  const rooms = useHolder(RemovableListState);
  const players = useHolder(VideoPlayerRegistry);
  const covered = useCovered();
  const video = useController(() => new ShownPlayer(players, () => findRoomVideo(rooms, item.id), false));
  const media = useController(() => new RoomMediaController(video.player));
  const player = video.player.value;
  const plays = open && !media.closed.value;
  const seen = useMemo(() => pager.seen(at), [at]).value && !covered;
  const here = pager.current.value.id === item.id;

  useEffect(() => {
    if (plays) void video.resolveMediaSource();
    else video.letGo();
  }, [video, plays]);
  useEffect(() => (here && !covered ? players.bringToFront(item.id) : undefined), [here, covered]);
  useEffect(() => {
    if (seen) video.resume();
    else video.pause();
  }, [video, player, seen]);
  useEffect(() => {
    const begin = () => player?.hasOpened && pager.played(item);
    if (here) player?.opened.then(begin).catch(() => {}); // without a video there is no visit to report
  }, [player, here]);
  return media;
}

interface PresentRoomProps {
  item: RoomPageItem;
  media: RoomMediaController;
  /**
   * Until it is known to be open, the room loads but stays hidden, and nobody in it sees the person: they may have to
   * pay first.
   */
  door: RoomDoor;
}

function PresentRoom({ item, media, door }: PresentRoomProps) {
  const around = useHolderScope();
  const rooms = useHolder(RemovableListState);
  const admitted = useComputed(() => (door.state.value.kind === 'open' ? true : null));
  const entrance = useController(
    () =>
      new RoomEntrance(
        async () => item.entry?.host ?? (await rooms.fetchCachedRecord(item.id)).owner,
        (host) => enterRoom(around, item.id, host, media, { admitted }),
      ),
  );
  const ready = admitted.value === true;
  const state = entrance.entrance.value;
  if (state.kind === 'failed') {
    return (
      <PageFrame transparent>
        <Center height="100%">
          <EmptyStateView message={failureText(state.error)} action={() => entrance.open()} />
        </Center>
      </PageFrame>
    );
  }
  const inside = state.kind === 'inside';
  return (
    <>
      {inside && (
        <HolderProvider scope={state.holders}>
          <InsideRoom media={media} door={door} ready={ready} />
        </HolderProvider>
      )}
      {(inside ? !ready : !item.entry) && <Opening />}
    </>
  );
}

/** A way back until the room is ready. */
function Opening() {
  return (
    <div class="room-opening">
      <PageFrame transparent background="none">
        <Center height="100%">
          <Spinner />
        </Center>
      </PageFrame>
    </div>
  );
}

/**
 * The views of a room, with their own layer stack: sheets of the room stay inside its page and close with it.
 */
function InsideRoom({ media, door, ready }: Omit<PresentRoomProps, 'item'> & { ready: boolean }) {
  const outside = useLayers();
  const layers = useNestedLayers();
  const cleared = media.stageHidden.value;
  const covered = layers.depth.value > 0;
  useSwipeLock(covered || cleared);
  useHeldBanners(covered);
  useRemovalNotice(outside, layers);
  useRefusal(door);
  return (
    <div class={cleared ? 'room-layers cleared' : 'room-layers'} inert={!ready}>
      <RoomLayers layers={layers}>
        <RoomView />
      </RoomLayers>
      {!media.closed.value && <RoomGiftAnimation />}
    </div>
  );
}

/** Asks at the door again if the service refuses the room: it may have ended since its record was loaded. */
function useRefusal(door: RoomDoor): void {
  const refused = isRefusal(useHolder(RoomStateHolder).error.value);
  useEffect(() => {
    if (refused) void door.load({ anew: true });
  }, [refused, door]);
}
