/*
 * Shows one room of the pager: its cover, the video over it, a door if the room is priced or
 * closed, and a button with a countdown that opens the room. The pager's position signals decide
 * which page plays, how bright its text is and when the countdown may run. The door's state
 * decides whether the room can be entered at all, and both the video and the countdown depend on
 * it. Opening by tap, by the actions sheet or by the countdown takes the same path through
 * openRoom, which tells the pager to come back afterwards.
 */
import { useSignalEffect } from '@preact/signals';
import { computed } from '@preact/signals-core';
import { useEffect, useMemo, useRef } from 'preact/hooks';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { SettingsProvider } from '#account/settings_provider.ts';
import { fillText } from '#core/text_table.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { type FeedEntry, FeedEntryKind } from '#data/rooms/feed_entry.ts';
import { ClosedRoom, PaidRoom } from '#live_room/doors/closed_doors.tsx';
import { useRoomDoor } from '#live_room/doors/use_room_door.ts';
import { RoomOpenMode } from '#live_room/page/room_open_mode.ts';
import type { MediaPlayer } from '#media/video/media_player.ts';
import { VideoTextureView } from '#media/video/video_texture_view.tsx';
import { Platform } from '#platform/platform.ts';
import { labelOf } from '#shared/people/name_of.ts';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { ItemTagRow } from '#shared/rooms/item_tag_row.tsx';
import { ItemCaptionLine } from '#shared/rooms/room_cards.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { LevelBars } from '#ui_kit/feedback/level_bars.tsx';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { AutoOpen } from './auto_open.ts';
import { autoplayAllowed } from './autoplay.ts';
import type { FeedPager } from './feed_pager.ts';
import './room_preview.css';
import { texts } from './texts.ts';
import { useOpenRoom } from './use_open_room.ts';
import { usePostActions } from './use_post_actions.tsx';
import { useRoomVideo } from './use_room_video.ts';

interface RoomPreviewProps {
  at: number;
  pager: FeedPager;
  /** Whether the feed is in sight. */
  inSight: ReadonlySignal<boolean>;
  /** Whether something covers the upper part of the page. */
  covered: ReadonlySignal<boolean>;
}

/** A full-screen preview of a room in the feed. After a while the room opens by itself. */
export function RoomPreview({ at, ...props }: RoomPreviewProps) {
  // The list may have become shorter than this page's index, in which case nothing is drawn. The
  // key gives another room at the same index a fresh door, player and countdown.
  const room = props.pager.items.value?.[at];
  return room ? <Preview key={room.id} room={room} at={at} {...props} /> : null;
}

function Preview({ room, at, pager, inSight, covered }: RoomPreviewProps & { room: FeedEntry }) {
  const settings = useHolder(SettingsProvider);
  const { connectivity } = useHolder(Platform);
  const push = useOpenRoom(RoomOpenMode.pager);
  const openRoom = async (...opened: Parameters<typeof push>) => {
    await push(...opened);
    pager.comeBack();
  };
  const gate = useHolder(StartupGate);
  const showActions = usePostActions((...opened) => void openRoom(...opened));
  const layer = useLayer();
  // `between` changes all through a scroll, but `alone` and `current` are booleans that notify
  // only when they flip. The component reads just those two while rendering, so scrolling does not
  // draw it again for every step.
  const place = useMemo(() => {
    const distance = computed(() => Math.abs(pager.pages.between.value - at));
    return {
      distance,
      alone: computed(() => distance.value === 0),
      // The previous room plays until the pages rest: opening a stream earlier would make the scroll stutter.
      current: computed(() => pager.pages.resting.value === at),
    };
  }, [pager, at]);
  const autoplay = useMemo(() => autoplayAllowed(settings, connectivity), []);
  const alone = place.alone.value;
  const seen = inSight.value;
  const door = useRoomDoor(room.id, { outside: true });
  // The room may have been paid for on a page that covered the feed.
  useEffect(() => {
    if (seen) void door.load();
  }, [seen]);
  const state = door.state.value;
  // A door that is still opening counts as open, so the video need not wait for it. Priced and
  // closed rooms neither play nor count down.
  const enters = state.kind === 'open' || state.kind === 'opening';
  const plays = enters && seen && autoplay.value;
  const player = useRoomVideo(room.id, { plays, left: !place.current.value });

  const open = () => void openRoom(room, at);
  // The countdown is created once, but the player and the index can change later. Its callbacks go
  // through this ref, or they would keep asking the first player and opening the first index.
  const latest = useRef({ open, player });
  latest.current = { open, player };
  const countdown = useController(
    () =>
      new AutoOpen(
        () => latest.current.player?.media.playing.peek() ?? false,
        () => latest.current.open(),
      ),
  );
  const free = layer.onTop.value && !covered.value;
  // The room that the person has just left does not count down again, or it would pull them
  // straight back in.
  const left = pager.leftRoomId.value === room.id;
  // One false condition is enough to hold the countdown: a neighbouring page still partly visible,
  // a layer on top, open banners, or a room that is not of the video kind.
  const waits = enters && alone && seen && free && !left && room.kind === FeedEntryKind.video;
  // The player is a dependency as well, so a new player starts the countdown afresh even if
  // `waits` has not changed.
  useEffect(() => countdown.run(waits), [waits, player]);

  const over = useRef<HTMLDivElement>(null);
  // The opacity is written straight to the element, which spares a render at each step of a
  // scroll. A page at rest has 1. One that is 0.3 away has a share of 0.7, cut to 0.6, and one 0.7
  // away has 0.3, raised to 0.4. The text therefore dims at once when a scroll starts and never
  // vanishes.
  useSignalEffect(() => {
    const share = 1 - place.distance.value;
    const opacity = share === 1 ? 1 : Math.min(0.6, Math.max(0.4, share));
    if (over.current) over.current.style.opacity = String(opacity);
  });
  // The order of the children is the order in which they are stacked, unless the styles change it:
  // cover, video, the pressable area, then a door. The cover stays below the video, so there is a
  // picture while the stream opens.
  return (
    // A touch restarts the countdown, so that no room opens while the person scrolls.
    <div class="room-preview" onPointerDown={() => countdown.run(waits)}>
      <RemoteImage
        src={room.coverUrl}
        height="100%"
        fit="cover"
        instead=""
        eager
        onLoad={() => gate.settle()}
      />
      {player && <Picture media={player.media} />}
      <Pressable
        class="open"
        label={fillText(texts.roomOf, { name: labelOf(room.host) })}
        onPress={open}
        onLongPress={() => void showActions(room, at)}
      />
      {state.kind === 'priced' && (
        <PaidRoom
          price={state.price}
          host={state.host}
          entry={room}
          pay={(price) => door.pay(price)}
          outside
        />
      )}
      {state.kind === 'closed' && (
        <ClosedRoom roomId={room.id} message={state.message} reload={() => door.load()} outside />
      )}
      <div ref={over} class="over">
        {enters && <About room={room} />}
        {enters && !covered.value && <EnterButton countdown={countdown} onPress={open} />}
      </div>
    </div>
  );
}

/** The video, which covers the picture once it plays. */
function Picture({ media }: { media: MediaPlayer }) {
  // The size is unknown until the stream has delivered it, so both checks must pass before the
  // cover is hidden.
  const shown = media.size.value !== null && media.phase.value !== 'opening';
  return (
    <div class="picture" style={{ opacity: shown ? 1 : 0 }}>
      <VideoTextureView media={media} />
    </div>
  );
}

function About({ room }: { room: FeedEntry }) {
  // The topic is looked up while rendering, so the caption gains it when the entries arrive after
  // the room. Until then it is undefined.
  const { auxEntries } = useHolder(RemovableListState);
  const { host, topicId } = room;
  return (
    <div class="about">
      <ItemTagRow room={room} />
      <Text size="title" weight={600} lines={1}>
        {fillText(texts.host, { name: labelOf(host) })}
      </Text>
      <UserBadgeRow profile={host} />
      <ItemCaptionLine room={room} topic={auxEntries.value.find((topic) => topic.topicId === topicId)} />
    </div>
  );
}

/** The button fills up during the last seconds of the countdown. */
const FILLS_FROM = 5;

function EnterButton({ countdown, onPress }: { countdown: AutoOpen; onPress: () => void }) {
  // With 8 seconds left the bar is empty. At 5 it is filled to 0.2, at 3 to 0.6 and at 1
  // completely. The extra 1 makes each step aim at the end of the running second, which the
  // transition of 1 s then reaches. Without a countdown the duration is 0 s, so the bar empties at
  // once.
  const left = countdown.secondsLeft.value;
  const counts = left <= FILLS_FROM;
  const filled = counts ? (FILLS_FROM - left + 1) / FILLS_FROM : 0;
  // Both labels stay mounted and swap by opacity. The number is capped at 5, so the hidden label
  // has the right text already when it appears.
  return (
    <Pressable class="enter" label={texts.openRoom} onPress={onPress}>
      <i class="fill" style={{ transform: `scaleX(${filled})`, transitionDuration: counts ? '1s' : '0s' }} />
      <span class="words" style={{ opacity: counts ? 0 : 1 }}>
        <LevelBars width={12} height={14} stroke={1} />
        {texts.openRoom}
      </span>
      <span class="words" style={{ opacity: counts ? 1 : 0, fontWeight: 600 }}>
        {fillText(texts.opensSoon, { seconds: Math.min(left, FILLS_FROM) })}
      </span>
    </Pressable>
  );
}
