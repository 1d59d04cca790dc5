import type { VNode } from 'preact';
import { memo } from 'preact/compat';
import { useMemo, useState } from 'preact/hooks';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { fillText } from '#core/text_table.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useEvents } from '#ui_kit/hooks/use_events.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { Carousel } from '#ui_kit/pager/carousel.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { figureFont } from '#ui_kit/text/figures.ts';
import { type RoomEventItem, RoomEventList } from '../state/room_event_list.ts';
import { RoomAimState } from '../state/room_event_summary.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import './room_event_carousel.css';
import { texts } from '../texts.ts';
import { activityLinkWire as wire } from '../wire.ts';

type EventPage = RoomEventItem | 'summary';

/** A carousel of the room's events. One with news comes to the front. */
export function RoomEventCarousel() {
  const events = useHolder(RoomEventList);
  const [call, callFor] = useState<{ item: EventPage }>();
  const items = events.items.value;
  const summed = events.summary.value !== null;
  // The next page comes from above.
  const pages = useMemo<readonly EventPage[]>(
    () => [...items.toReversed(), ...(summed ? (['summary'] as const) : [])],
    [summed, items],
  );
  useEvents(events.shown, (item) => callFor({ item }));
  if (pages.length === 0) return null;
  return (
    <div class="event-carousel">
      <Carousel
        items={pages}
        axis="y"
        backwards
        first={pages.length - 1}
        renderItem={renderEvent}
        keyOf={keyOf}
        call={call}
      />
    </div>
  );
}

const keyOf = (page: EventPage) => (page === 'summary' ? page : page.eventId);
const renderEvent = (page: EventPage) => <EventCard page={page} />;

/** Memoized: the cards without news do not render again. */
const EventCard = memo(function EventCard({ page }: { page: EventPage }) {
  const openLink = useOpenLink();
  const { host, roomId } = useHolder(RoomStateHolder);
  const { summary } = useHolder(RoomEventList);
  const { profile } = useHolder(CurrentUserStore);
  const open = (from: string) => {
    const address = tryParseUri(profile.peek()?.activityUrl);
    if (!address) return;
    address.searchParams.set(wire.hostId, host.peek().id);
    address.searchParams.set(wire.roomId, roomId);
    address.searchParams.set(wire.from, from);
    openLink(address.href);
  };
  if (page === 'summary') {
    const { note = null, aims = [] } = summary.value ?? {};
    const done = aims.filter((aim) => aim === RoomAimState.reached).length;
    return (
      <Pressable class="summary" onPress={() => open(wire.summary)}>
        <span>
          <b>{note ?? texts.events}</b>
          {aims.length > 0 && <Progress done={done} all={aims.length} />}
        </span>
        <Icon name="star" size={18} filled color="#ffe45e" />
      </Pressable>
    );
  }
  const { title, iconUrl, reached, goal } = page;
  return (
    <Pressable onPress={() => open(wire.event)}>
      <span>
        <b>{title}</b>
        <Progress done={reached} all={goal} />
      </span>
      <RemoteImage src={iconUrl} width={18} height={18} fit="contain" />
    </Pressable>
  );
}) as (props: { page: EventPage }) => VNode;

function Progress(numbers: { done: number; all: number }) {
  const figures = fillText(texts.progress, numbers);
  return <small style={{ fontFamily: figureFont, '--length': figures.length }}>{figures}</small>;
}
