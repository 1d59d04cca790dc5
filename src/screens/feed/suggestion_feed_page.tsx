/*
 * Shows the suggestion page from top to bottom: a sideways strip of people to follow, the live
 * rooms of followed people, and a grid of picked rooms. One SuggestionFeed, created by the page,
 * supplies the strip and the picks, while the followed rooms come straight from the shared
 * RemovableListState. The list ends made from that feed serve both the refresh frame around the
 * page and the strip, which asks them for more people near its right edge. Rooms opened from the
 * two room sections go through useOpenRoom with different source names, whereas a tile in the
 * strip pushes the room route itself.
 */
import { useEffect, useRef } from 'preact/hooks';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { Relations } from '#account/people/relations.ts';
import { fillText } from '#core/text_table.ts';
import type { ListedProfile } from '#data/people/listed_profile.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { RouteName } from '#data/route_name.ts';
import { RoomOpenMode } from '#live_room/page/room_open_mode.ts';
import { Gateway } from '#net/gateway.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { LiveAvatar } from '#shared/people/live_avatar.tsx';
import { labelOf } from '#shared/people/name_of.ts';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { ItemGridCard, ItemRowCard } from '#shared/rooms/room_cards.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { Row } from '#ui_kit/frame/layout.tsx';
import { gridColumnsForWidth } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import type { ListEnds } from '#ui_kit/lists/list_ends.ts';
import { RefreshFrame } from '#ui_kit/lists/refresh_frame.tsx';
import { useListEnds } from '#ui_kit/lists/use_list_ends.ts';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { SuggestionFeed } from './suggestion_feed.ts';
import './suggestion_feed_page.css';
import { texts } from './texts.ts';
import { useOpenRoom } from './use_open_room.ts';

/** The page with suggested people and the live rooms of followed people. */
export function UserSuggestionFeedPage() {
  const gateway = useHolder(Gateway);
  const { followed } = useHolder(RemovableListState);
  const relations = useHolder(Relations);
  const layers = useLayers();
  // The feed gets the same followed value and Relations holder that the rest of the app uses, not
  // copies made for this page. Errors it reports through the callback appear as a toast,
  // separately from the error state that the strip renders.
  const feed = useController(
    () => new SuggestionFeed(gateway, followed, relations, (error) => layers.toast(failureText(error))),
  );
  // One ListEnds object is shared on purpose: RefreshFrame and PeopleStrip both act on the same
  // people list, so a second one here would track its ends separately.
  const ends = useListEnds(feed, { refreshDistance: 100, refreshFirst: true });
  return (
    <div class="suggestion-feed">
      <RefreshFrame ends={ends}>
        <div class="scroll">
          <h2>{texts.suggested}</h2>
          <PeopleStrip feed={feed} ends={ends} />
          <FollowedRooms />
          <Picks feed={feed} />
        </div>
      </RefreshFrame>
    </div>
  );
}

/** More people are loaded at this distance from the right end. */
const NEAR_END_PX = 200;

/**
 * Lays out the people and decides when to load more. The strip measures itself through the ref on
 * each scroll event and again after the number of people changes. With no people it shows one of
 * three things, checked in this order: the error with a retry, the text for a finished but empty
 * load, or a spinner. An error therefore wins over loaded.
 */
function PeopleStrip({ feed, ends }: { feed: SuggestionFeed; ends: ListEnds<ListedProfile> }) {
  const { items, loaded, error } = feed.people.state.value;
  const strip = useRef<HTMLDivElement>(null);
  const nearEnd = () => {
    if (!strip.current) return false;
    const { scrollWidth, scrollLeft, clientWidth } = strip.current;
    // This is the width still hidden to the right. With a scrollWidth of 1000 and a clientWidth of
    // 400, a scrollLeft of 350 leaves 250 and loads nothing, while 401 leaves 199 and does.
    // Content narrower than the strip leaves 0, which also counts as near the end.
    return scrollWidth - scrollLeft - clientWidth < NEAR_END_PX;
  };
  // Following several people in a row reaches the end without scrolling.
  useEffect(() => {
    if (nearEnd()) ends.nearEnd();
  }, [items.length]);
  return (
    <div
      ref={strip}
      class="people-strip"
      onScroll={() => nearEnd() && ends.nearEnd()}
      onScrollEnd={() => nearEnd() && void ends.loadMore()} // also retries after a failure
    >
      {items.map((person) => (
        <ItemTileCard key={person.profile.id} person={person} onFollow={() => void feed.follow(person)} />
      ))}
      {items.length === 0 && (
        <div class="nobody">
          {error !== undefined ? (
            <TryAgain error={error} load={() => feed.refresh()} />
          ) : loaded ? (
            texts.nobodyToSuggest
          ) : (
            <Spinner size={24} />
          )}
        </div>
      )}
    </div>
  );
}

function TryAgain({ error, load }: { error: unknown; load: () => Promise<unknown> }) {
  const [busy, run] = useBusy();
  // While the retry runs, the spinner replaces both the message and the button, so a second press
  // cannot start another load.
  if (busy) return <Spinner size={24} />;
  return (
    <>
      {failureText(error) || kitTexts.loadFailed}
      <Pressable class="reload" onPress={() => run(load)}>
        {kitTexts.reload}
      </Pressable>
    </>
  );
}

function ItemTileCard({ person, onFollow }: { person: ListedProfile; onFollow: () => void }) {
  const { profile, roomId } = person;
  const navigation = useNavigation();
  const openProfile = useOpenProfile();
  const openRoom = () => {
    // A person without a room is not live, so the avatar gets live as false and this does nothing.
    if (roomId) void navigation.push(RouteName.liveRoom, { roomId });
  };
  return (
    <div class="person-tile">
      <LiveAvatar
        profile={profile}
        size={64}
        live={Boolean(roomId)}
        onOpenRoom={openRoom}
        onPress={() => openProfile(profile)}
      />
      <span class="name">
        <UserNameLine profile={profile} size="body" weight={600} color={colors.lightText} />
      </span>
      <Pressable
        class="follow"
        label={fillText(texts.followPerson, { name: labelOf(profile) })}
        onPress={onFollow}
      >
        {texts.follow}
      </Pressable>
    </div>
  );
}

function FollowedRooms() {
  const { secondList } = useHolder(RemovableListState);
  const open = useOpenRoom(RoomOpenMode.link, 'following');
  const openProfile = useOpenProfile();
  // The list may be unset, which is treated like an empty one: the heading disappears together
  // with the rows.
  const rooms = secondList.value ?? [];
  if (rooms.length === 0) return null;
  return (
    <>
      <h2>{texts.followedLive}</h2>
      {rooms.map((room, at) => (
        <ItemRowCard
          key={room.id}
          room={room}
          onPress={() => void open(room, at)}
          onHost={() => openProfile(room.host)}
        />
      ))}
    </>
  );
}

function Picks({ feed }: { feed: SuggestionFeed }) {
  const open = useOpenRoom(RoomOpenMode.link, 'picks');
  // Reading the value here subscribes the component, so a shuffle that replaces the picks draws
  // the grid again. The position passed to open is the index in the order currently shown.
  const picks = feed.picks.value;
  if (picks.length === 0) return null;
  const columns = gridColumnsForWidth();
  return (
    <>
      <Row>
        <h2>{texts.discover}</h2>
        {feed.canShuffle && (
          <Pressable class="shuffle" onPress={() => feed.shuffleFourPosts()}>
            {texts.shuffle}
          </Pressable>
        )}
      </Row>
      <div class="room-picks" style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
        {picks.map((room: FeedEntry, at) => (
          <ItemGridCard key={room.id} room={room} onPress={() => void open(room, at)} />
        ))}
      </div>
    </>
  );
}
