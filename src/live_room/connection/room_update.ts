import {
  decodeJsonMap,
  type JsonMap,
  readJsonList,
  readOrNull,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import { hasAnyUserFlag, readUserInfoFromJson, type UserInfo } from '#data/people/user_info.ts';
import { roomUserWire } from '#data/people/wire.ts';
import {
  type ClaimableItem,
  type ContestEventKind,
  findContestEventKind,
  findRoomEventKind,
  type RoomEvent,
  readClaimableItem,
} from '#data/rooms/room_events.ts';
import {
  type GiftMessage,
  type RoomChatLine,
  type RoomGift,
  readGiftMessage,
  readRoomChatLine,
  readRoomGift,
} from '#data/rooms/room_messages.ts';
import { roomRecordEventWire as eventNames } from '#data/rooms/wire.ts';
import { roomServerWire as wire } from '../wire.ts';

/** The figures in a room's header. */
export interface RoomFigures {
  readonly heat: number;
  readonly audienceCount: number;
  /** Progress to the host's next level, in percent. */
  readonly hostProgress: number;
  readonly giverCount: number;
}

/**
 * One update from a room's server. Lists are newest first, but events are in the order in which they happened.
 * Each member is independent: unreadable and absent ones are missing.
 */
export interface RoomUpdate {
  /** The chat from before the person came. Arrives once, at any time. */
  readonly history?: readonly RoomChatLine[];
  readonly figures?: RoomFigures;
  readonly onAir?: boolean;
  /** People in the room: new ones, and known ones whose data has changed. */
  readonly audience?: readonly UserInfo[];
  readonly arrivals?: readonly UserInfo[];
  /** Ids of people who have left. */
  readonly departures?: readonly string[];
  readonly lines?: readonly RoomChatLine[];
  readonly gifts?: readonly RoomGift[];
  /** Gifts and combos that get a chat line. */
  readonly giftMessages?: readonly GiftMessage[];
  readonly contestEvents?: readonly RoomEvent<ContestEventKind>[];
  readonly events?: readonly RoomEvent[];
  readonly claimables?: readonly ClaimableItem[];
  /** The update covers a longer time, for example after the device slept. Its gifts and arrivals are outdated. */
  readonly late?: boolean;
}

/** If an update has more lines, for example after a long time offline, all are dropped: nobody could read them. */
const MAX_LINES = 111;

export function readRoomUpdate(data: JsonMap): RoomUpdate {
  const lines = readJsonList(data[wire.lines], readRoomChatLine);
  const gifts = readJsonList(data[wire.gifts], readRoomGift);
  const events = readRoomEvents(data[wire.events]);
  const broadcast = data[wire.broadcast];
  return {
    figures: readFigures(data[wire.figures]),
    onAir: broadcast == null ? undefined : decodeJsonMap(broadcast)[wire.onAir] === 1,
    audience: unlessEmpty(readUsers(data[wire.audience])),
    arrivals: unlessEmpty(readUsers(data[wire.arrivals])),
    departures: unlessEmpty(readJsonList(data[wire.departures], readUserId)),
    lines: lines.length > MAX_LINES ? undefined : unlessEmpty(lines),
    gifts: unlessEmpty(gifts),
    giftMessages: unlessEmpty([...events.giftRuns, ...gifts.filter(({ runId }) => runId === null)]),
    contestEvents: unlessEmpty(events.contestEvents),
    events: unlessEmpty(events.events),
    claimables: unlessEmpty(events.claimables),
  };
}

export function readRoomHistory(data: JsonMap): RoomUpdate {
  return { history: readJsonList(data[wire.lines], readRoomChatLine) };
}

const unlessEmpty = <T>(items: readonly T[]) => (items.length > 0 ? items : undefined);

const readUsers = (users: unknown) => readJsonList(users, readUserInfoFromJson).filter(hasAnyUserFlag);

const readUserId = (user: unknown) => requiredText(decodeJsonMap(user), roomUserWire.userId);

function readFigures(value: unknown): RoomFigures | undefined {
  const map = decodeJsonMap(value);
  const figures = readOrNull(() => {
    for (const key of [wire.peakHeat, wire.peakAudience]) requiredInt(map, key); // the figures are valid only together
    return {
      heat: requiredInt(map, wire.heat),
      audienceCount: requiredInt(map, wire.audienceCount),
      hostProgress: requiredInt(map, wire.hostProgress),
      giverCount: requiredInt(map, wire.giverCount),
    };
  });
  return figures ?? undefined;
}

/** Reads events: each key of an item is an event's name. Unknown ones are skipped. */
function readRoomEvents(value: unknown) {
  const giftRuns: GiftMessage[] = [];
  const contestEvents: RoomEvent<ContestEventKind>[] = [];
  const events: RoomEvent[] = [];
  const claimables: ClaimableItem[] = [];
  const take = (name: string, payload: JsonMap) => {
    const kind = findRoomEventKind(name);
    const contestKind = findContestEventKind(name);
    if (name === eventNames.giftRun) giftRuns.push(readGiftMessage(payload));
    else if (kind) events.push({ kind, payload });
    else if (contestKind) contestEvents.push({ kind: contestKind, payload });
    else if (name === eventNames.claimable) claimables.push(readClaimableItem(payload));
  };
  for (const item of readJsonList(value, decodeJsonMap)) {
    for (const [name, told] of Object.entries(item)) readOrNull(() => take(name, decodeJsonMap(told)));
  }
  return { giftRuns: giftRuns.reverse(), contestEvents, events, claimables };
}
