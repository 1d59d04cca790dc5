import type { ComponentChildren } from 'preact';
import { useCallback, useMemo, useState } from 'preact/hooks';
import { BannerEntryStore } from '#account/banner_entry_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { fillText } from '#core/text_table.ts';
import { formatLargeCount, formatSecondsAsClock } from '#core/time_formats.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { BannerPlace } from '#data/banner_entry.ts';
import { TASK_GIFT } from '#data/content_item.ts';
import { RoomMode } from '#data/room_lists.ts';
import { Carousel } from '#ui_kit/carousel.tsx';
import { Icon, type IconName } from '#ui_kit/icon.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { useEvents } from '#ui_kit/use_events.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { BoxFindsCard } from '../boxes/box_finds_card.tsx';
import { RoomActivities } from '../room_activities.ts';
import { RoomAimState, type RoomEventItem, RoomEventList } from '../room_event_list.ts';
import { EdgeDrawer } from './edge_drawer.tsx';
import './room_side_column.css';
import { texts as boxTexts } from '../boxes/texts.ts';
import { TimedBoxButton } from '../boxes/timed_box.tsx';
import { RoomStateHolder } from '../room_state_holder.ts';
import { texts } from '../texts.ts';
import { activityLinkWire as wire } from '../wire.ts';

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
function EventCarousel({ onOpenLink }: Pick<RoomSideColumnProps, 'onOpenLink'>) {
  const events = useHolder(RoomEventList);
  const [call, callFor] = useState<{ item: EventPage }>();
  const items = events.items.value;
  const summed = events.summary.value !== null;
  const pages = useMemo<readonly EventPage[]>(
    () => (summed ? ['summary', ...items] : items),
    [summed, items],
  );
  useEvents(events.shown, (item) => callFor({ item }));
  const renderItem = useCallback((page: EventPage) => <EventCard page={page} onOpenLink={onOpenLink} />, []);
  if (pages.length === 0) return null;
  return (
    <div class="carousel">
      <Carousel items={pages} axis="y" renderItem={renderItem} call={call} />
    </div>
  );
}

type EventPage = RoomEventItem | 'summary';

function EventCard({ page, onOpenLink }: { page: EventPage } & Pick<RoomSideColumnProps, 'onOpenLink'>) {
  const { host, roomId } = useHolder(RoomStateHolder);
  const { summary } = useHolder(RoomEventList);
  const { profile } = useHolder(CurrentUserStore);
  const open = (from: string) => {
    const address = tryParseUri(profile.peek()?.activityUrl);
    if (!address) return;
    address.searchParams.set(wire.hostId, host.peek().id);
    address.searchParams.set(wire.roomId, roomId);
    address.searchParams.set(wire.from, from);
    onOpenLink(address.href);
  };
  if (page === 'summary') {
    const { note = null, aims = [] } = summary.value ?? {};
    const done = aims.filter((aim) => aim === RoomAimState.reached).length;
    return (
      <Card title={note ?? texts.events} icon="star" onPress={() => open(wire.summary)}>
        {aims.length > 0 && fillText(texts.aims, { done, all: aims.length })}
      </Card>
    );
  }
  const { title, iconUrl, reached, goal } = page;
  return (
    <Card
      title={title}
      onPress={() => open(wire.event)}
      picture={<RemoteImage src={iconUrl} width={30} height={30} fit="contain" />}
    >
      {fillText(texts.eventProgress, { reached: formatLargeCount(reached), goal: formatLargeCount(goal) })}
    </Card>
  );
}

const MODES_TURN_MS = 10_000;

/** Tasks, boxes and the goal; what has just begun comes to the front. */
function ModeCarousel({ onGive }: Pick<RoomSideColumnProps, 'onGive'>) {
  const activities = useHolder(RoomActivities);
  const { goal } = useHolder(RoomStateHolder);
  const [call, callFor] = useState<{ item: RoomMode }>();
  const layers = useLayers();
  useEvents(activities.selection, (at) => callFor({ item: activities.modes.peek()[at] as RoomMode }));
  useEvents(activities.notices, (text) => layers.toast(text));
  const modes = activities.modes.value;
  const hasGoal = goal.value !== null;
  const shown = useMemo(() => modes.filter((mode) => mode !== RoomMode.goal || hasGoal), [modes, hasGoal]);
  const renderItem = useCallback((mode: RoomMode) => <ModeCard mode={mode} onGive={onGive} />, []);
  if (shown.length === 0) return null;
  return (
    <div class="carousel">
      <Carousel items={shown} renderItem={renderItem} everyMs={MODES_TURN_MS} call={call} />
    </div>
  );
}

function ModeCard({ mode, onGive }: { mode: RoomMode } & Pick<RoomSideColumnProps, 'onGive'>) {
  if (mode === RoomMode.tasks) return <TaskCard onGive={onGive} />;
  return mode === RoomMode.boxes ? <BoxesCard /> : <GoalCard onGive={onGive} />;
}

function BoxesCard() {
  const { secondsLeft } = useHolder(RoomActivities);
  const { detail } = useHolder(RoomStateHolder);
  const layers = useLayers();
  return (
    <Card
      title={detail.value?.boxes?.title ?? texts.boxes}
      icon="gift"
      onPress={() => void layers.dialog(() => <BoxFindsCard />, { label: boxTexts.finds })}
    >
      {secondsLeft.value === null ? texts.boxesOpen : formatSecondsAsClock(secondsLeft.value)}
    </Card>
  );
}

function GoalCard({ onGive }: Pick<RoomSideColumnProps, 'onGive'>) {
  const { reached = 0, goal = 1 } = useHolder(RoomStateHolder).goal.value ?? {};
  return (
    <Card title={texts.goal} icon="heart" onPress={() => onGive()}>
      {formatLargeCount(reached)}/{formatLargeCount(goal)}
      <i style={{ width: `${Math.min(100, (100 * reached) / Math.max(1, goal))}%` }} />
    </Card>
  );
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
        <b class={children ? undefined : 'alone'}>{title}</b>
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
