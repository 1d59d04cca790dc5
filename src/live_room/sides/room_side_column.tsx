import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { BannerEntryStore } from '#account/banner_entry_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { fillText } from '#core/text_table.ts';
import { formatLargeCount, formatSecondsAsClock } from '#core/time_formats.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { BannerPlace } from '#data/banner_entry.ts';
import { TASK_GIFT } from '#data/content_item.ts';
import { RoomMode } from '#data/room_lists.ts';
import { Icon, type IconName } from '#ui_kit/icon.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { PagePosition } from '#ui_kit/page_position.ts';
import { Pager } from '#ui_kit/pager.tsx';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { useController } from '#ui_kit/use_controller.ts';
import { useEvents } from '#ui_kit/use_events.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { BoxFindsCard } from '../boxes/box_finds_card.tsx';
import { RoomActivities } from '../room_activities.ts';
import { RoomEventList } from '../room_event_list.ts';
import { EdgeDrawer } from './edge_drawer.tsx';
import './room_side_column.css';
import { TimedBoxButton } from '../boxes/timed_box.tsx';
import { RoomStateHolder } from '../room_state_holder.ts';
import { boxTexts, texts } from '../texts.ts';
import { activityLinkWire as wire } from '../wire.ts';

const TURN_MS = 5000;

export interface RoomSideColumnProps {
  onOpenLink: (link: string) => void;
  /** The person wants to give something, perhaps this gift. */
  onGive: (giftId?: number) => void;
}

/** What goes on in the room beside the talk, in cards that take turns. */
export function RoomSideColumn({ onOpenLink, onGive }: RoomSideColumnProps) {
  return (
    <div class="side-column">
      <EdgeDrawer side="right">
        <RoomTools onOpenLink={onOpenLink} />
        <TimedBoxButton />
        <EventCarousel onOpenLink={onOpenLink} />
        <ModeCarousel onGive={onGive} />
      </EdgeDrawer>
    </div>
  );
}

/** Pages of the service that are of use in a room. */
function RoomTools({ onOpenLink }: Pick<RoomSideColumnProps, 'onOpenLink'>) {
  const { entries } = useHolder(BannerEntryStore);
  return entries.value
    ?.filter(({ kind }) => kind === BannerPlace.roomTool)
    .map(({ id, imageUrl, linkUrl }) => (
      <Pressable key={id} class="room-tool" label={texts.offers} onPress={() => onOpenLink(linkUrl)}>
        <RemoteImage src={imageUrl} width={36} height={36} fit="contain" instead="" />
      </Pressable>
    ));
}

/** The events that the room takes part in; one that has news comes to the front. */
function EventCarousel({ onOpenLink }: { onOpenLink: (link: string) => void }) {
  const events = useHolder(RoomEventList);
  const { host, roomId } = useHolder(RoomStateHolder);
  const link = useHolder(CurrentUserStore).profile.value?.activityUrl;
  const pages = useController(() => new PagePosition());
  const items = events.items.value;
  const note = events.summary.value?.note;
  const first = note ? 1 : 0;
  const open = (from: string) => {
    const address = tryParseUri(link);
    if (!address) return;
    address.searchParams.set(wire.hostId, host.peek().id);
    address.searchParams.set(wire.roomId, roomId);
    address.searchParams.set(wire.from, from);
    onOpenLink(address.href);
  };
  useEvents(events.shown, (shown) => {
    const at = shown === 'summary' ? 0 : events.items.peek().indexOf(shown) + first;
    if (at >= 0 && at < items.length + first) pages.goTo(at);
  });
  const cards = items.map(({ eventId, title, iconUrl, reached, goal }) => (
    <Card
      key={eventId}
      title={title}
      onPress={() => open(wire.event)}
      picture={<RemoteImage src={iconUrl} width={30} height={30} fit="contain" />}
    >
      {fillText(texts.eventProgress, { reached: formatLargeCount(reached), goal: formatLargeCount(goal) })}
    </Card>
  ));
  if (note) cards.unshift(<Card key="note" title={note} icon="star" onPress={() => open(wire.summary)} />);
  return <Carousel pages={pages} cards={cards} />;
}

/** Tasks, boxes and the goal; what has just begun comes to the front. */
function ModeCarousel({ onGive }: Pick<RoomSideColumnProps, 'onGive'>) {
  const activities = useHolder(RoomActivities);
  const { goal, detail } = useHolder(RoomStateHolder);
  const pages = useController(() => new PagePosition());
  const layers = useLayers();
  useEvents(activities.selection, (at) => pages.goTo(at));
  useEvents(activities.notices, (text) => layers.toast(text));
  const cardOf = (mode: RoomMode) => {
    switch (mode) {
      case RoomMode.tasks:
        return <TaskCard key={mode.name} onGive={onGive} />;
      case RoomMode.boxes:
        return (
          <Card
            key={mode.name}
            title={detail.value?.boxes?.title ?? texts.boxes}
            icon="gift"
            onPress={() => void layers.dialog(() => <BoxFindsCard />, { label: boxTexts.finds })}
          >
            {activities.secondsLeft.value === null
              ? texts.boxesOpen
              : formatSecondsAsClock(activities.secondsLeft.value)}
          </Card>
        );
      default:
        return goal.value ? (
          <Card key={mode.name} title={texts.goal} icon="heart" onPress={() => onGive()}>
            {formatLargeCount(goal.value.reached)}/{formatLargeCount(goal.value.goal)}
            <i
              style={{
                width: `${Math.min(100, (100 * goal.value.reached) / Math.max(1, goal.value.goal))}%`,
              }}
            />
          </Card>
        ) : null;
    }
  };
  const cards = activities.modes.value.map(cardOf).filter((card) => card !== null);
  return <Carousel pages={pages} cards={cards} />;
}

/** The room gathers for one gift; when it has enough, something happens for a while. */
function TaskCard({ onGive }: Pick<RoomSideColumnProps, 'onGive'>) {
  const { progress } = useHolder(RoomActivities);
  const { catalogue } = useHolder(MaterialCatalogStore);
  const gift = catalogue.value?.gifts.find(({ kind }) => kind === TASK_GIFT);
  const { running = false, value = 0 } = progress.value ?? {};
  const percent = running ? 100 : value;
  return (
    <Card
      title={texts.tasks}
      icon="flag"
      picture={gift && <RemoteImage src={gift.pictureUrl} width={30} height={30} fit="contain" />}
      onPress={() => onGive(gift?.id)}
    >
      {running ? texts.tasksRunning : `${percent}%`}
      <i style={{ width: `${percent}%` }} />
    </Card>
  );
}

/** Goes on to the next card by itself. */
function Carousel({ pages, cards }: { pages: PagePosition; cards: readonly ComponentChildren[] }) {
  const count = cards.length;
  useEffect(() => {
    if (count < 2) return;
    const timer = setInterval(() => pages.goTo((pages.index.peek() + 1) % count), TURN_MS);
    return () => clearInterval(timer);
  }, [pages, count]);
  if (count === 0) return null;
  return (
    <div class="carousel">
      {/* A render function of its own each time: the cards have changed. */}
      <Pager pages={pages} count={count} renderPage={(at) => cards[at]} />
    </div>
  );
}

interface CardProps {
  title: string;
  icon?: IconName;
  picture?: ComponentChildren;
  onPress?: () => void;
  children?: ComponentChildren;
}

function Card({ title, icon, picture, onPress, children }: CardProps) {
  const content = (
    <>
      {picture ?? (icon && <Icon name={icon} size={22} color="#ffc24f" />)}
      <span>
        <b>{title}</b>
        {children && <small>{children}</small>}
      </span>
    </>
  );
  if (!onPress) return <div class="side-card">{content}</div>;
  return (
    <Pressable class="side-card" onPress={onPress}>
      {content}
    </Pressable>
  );
}
