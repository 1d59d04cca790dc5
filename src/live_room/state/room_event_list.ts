/*
 * Keeps the room's events and a summary of them, and tells listeners which one to bring forward.
 * The list comes first from the reply to entering, then from pushes of the room's worker, each of
 * which replaces it whole. The summary is requested at the start and again when a push names this
 * room as changed. Pushes, and the loads they cause, emit on `shown`; the two loads at the start
 * stay silent. One scope owns the holders, the emitter and the listener, so `release` ends them
 * together.
 */
import { Emitter, type Events } from '#core/emitter.ts';
import {
  decodeJsonMap,
  readJsonList,
  readOrNull,
  requiredBool,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import { LatestOnly } from '#core/latest_only.ts';
import { sameValue } from '#core/same_value.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import type { RoomEvent } from '#data/rooms/room_events.ts';
import { roomEventListWire as wire } from '../wire.ts';
import type { RoomEventSummary } from './room_event_summary.ts';
import type { RoomStateHolder } from './room_state_holder.ts';

/** An event of the service, with the room's progress in it. */
export interface RoomEventItem {
  readonly eventId: number;
  readonly visible: boolean;
  readonly eventType: number;
  readonly title: string;
  readonly iconUrl: string;
  readonly reached: number;
  readonly goal: number;
  /** The room's rank in the event; 0 when unranked. */
  readonly place: number;
  readonly level: number;
  readonly points: number;
}

function readRoomEventItem(value: unknown): RoomEventItem {
  const map = decodeJsonMap(value);
  return {
    eventId: requiredInt(map, wire.eventId),
    visible: requiredBool(map, wire.visible),
    eventType: requiredInt(map, wire.eventType),
    title: requiredText(map, wire.title),
    iconUrl: requiredText(map, wire.iconUrl),
    reached: requiredInt(map, wire.reached),
    goal: requiredInt(map, wire.goal),
    place: requiredInt(map, wire.place),
    level: requiredInt(map, wire.level),
    points: requiredInt(map, wire.points),
  };
}

/** The events that a room takes part in. `shown` emits the one to bring to the front. */
export class RoomEventList {
  private readonly scope = new Scope();
  private readonly itemsHolder = this.scope.own(new ValueHolder<readonly RoomEventItem[]>([]));
  private readonly summaryHolder = this.scope.own(new ValueHolder<RoomEventSummary | null>(null));
  private readonly loads = this.scope.own(new LatestOnly());
  /** A newer list than that from entering is known. */
  private changed = false;
  private readonly shownEmitter = this.scope.own(new Emitter<RoomEventItem | 'summary'>());

  readonly items: ReadonlySignal<readonly RoomEventItem[]> = this.itemsHolder;
  readonly summary: ReadonlySignal<RoomEventSummary | null> = this.summaryHolder;
  readonly shown: Events<RoomEventItem | 'summary'> = this.shownEmitter;

  constructor(private readonly room: Pick<RoomStateHolder, 'worker' | 'requests' | 'entry' | 'roomId'>) {
    this.scope.own(room.worker.updates.listen(({ events = [] }) => this.take(events)));
    void this.fetch();
    waitForValue(room.entry, this.scope.signal).then(
      ({ lines }) => {
        if (!this.changed) this.setItems(readJsonList(lines, readRoomEventItem));
      },
      () => {}, // the person has left
    );
  }

  setItems(list: readonly RoomEventItem[], { show = false } = {}): void {
    const before = this.itemsHolder.peek();
    // An item that has not changed stays the same object, so its card need not be drawn again.
    const items = list.map((item) => before.find((one) => sameValue(one, item)) ?? item);
    // Hidden items are not kept, so one that later turns visible is missing from `before` and
    // counts as new.
    this.itemsHolder.value = items.filter(({ visible }) => visible);
    if (!show) return;
    // An unchanged item was swapped for its old object above, so the first one missing from
    // `before` is new or changed. With A and B held and a push of A and B with more points for B,
    // B is emitted. If nothing differs, the first item is; an empty list emits nothing.
    const next = items.find((item) => !before.includes(item)) ?? items[0];
    if (next) this.shownEmitter.emit(next);
  }

  /** Loads the summary. On failure the last one stays. */
  async fetch({ show = false } = {}): Promise<void> {
    // The turn is taken before waiting, so that an answer overtaken by a later `fetch` can be told
    // apart and dropped below.
    const turn = this.loads.begin();
    const summary = await this.room.requests.eventSummary().catch(() => null);
    if (!summary || !turn.current) return;
    this.summaryHolder.value = summary;
    if (show) this.shownEmitter.emit('summary');
  }

  release(): void {
    this.scope.release();
  }

  private take(events: readonly RoomEvent[]): void {
    // Covers this batch alone, unlike the field of the same name, which stays true once set.
    let changed = false;
    for (const { kind, payload } of events) {
      if (kind === 'activities') {
        this.changed = true;
        this.setItems(readJsonList(payload[wire.items], readRoomEventItem), { show: true });
      }
      if (kind === 'activitiesChanged') {
        // Another room's notice, or one without a readable room id, does not match. After one
        // match the rest of the batch is not read, and a single load follows.
        changed ||= readOrNull(() => requiredText(payload, wire.roomId)) === this.room.roomId;
      }
    }
    if (changed) void this.fetch({ show: true });
  }
}
