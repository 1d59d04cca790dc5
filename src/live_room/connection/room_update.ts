import {
  decodeJsonMap,
  type JsonMap,
  readJsonList,
  readOrNull,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import {
  type ClaimableItem,
  findRoomCallEventKind,
  findRoomEventKind,
  type RoomCallEventKind,
  type RoomEvent,
  readClaimableItem,
} from '#data/room_events.ts';
import {
  type GiftMessage,
  type RoomChatLine,
  type RoomGift,
  readGiftMessage,
  readRoomChatLine,
  readRoomGift,
} from '#data/room_messages.ts';
import { hasAnyUserFlag, readUserInfoFromJson, type UserInfo } from '#data/user_info.ts';
import { roomRecordEventWire as eventNames, roomUserWire } from '#data/wire.ts';
import { roomServerWire as wire } from '../wire.ts';

/** The numbers that a room shows of itself. */
export interface RoomFigures {
  readonly heat: number;
  readonly audienceCount: number;
  /** Of the way to the host's next level, in percent. */
  readonly hostProgress: number;
  readonly giverCount: number;
}

/**
 * What a room's worker has heard, the newest first in each list, but events in the order in which they
 * happened. Each member stands alone: what cannot be read, or did not come, is missing.
 */
export interface RoomUpdate {
  /** What was said before the person came. Once for a room, and in no order with the others. */
  readonly history?: readonly RoomChatLine[];
  readonly figures?: RoomFigures;
  readonly onAir?: boolean;
  /** Those who are there; who was told before is told again when something about them has changed. */
  readonly audience?: readonly UserInfo[];
  readonly arrivals?: readonly UserInfo[];
  /** Ids of those who have left. */
  readonly departures?: readonly string[];
  readonly lines?: readonly RoomChatLine[];
  readonly gifts?: readonly RoomGift[];
  /** Gifts and runs of gifts that get a line. */
  readonly giftMessages?: readonly GiftMessage[];
  readonly callEvents?: readonly RoomEvent<RoomCallEventKind>[];
  readonly events?: readonly RoomEvent[];
  readonly claimables?: readonly ClaimableItem[];
}

/** More at once than anybody could read: they are left out, as after a long time without a network. */
const MOST_LINES = 111;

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
    lines: lines.length > MOST_LINES ? undefined : unlessEmpty(lines),
    gifts: unlessEmpty(gifts),
    giftMessages: unlessEmpty([...events.giftRuns, ...gifts.filter(({ runId }) => runId === null)]),
    callEvents: unlessEmpty(events.callEvents),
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
    for (const key of [wire.peakHeat, wire.peakAudience]) requiredInt(map, key); // all come, or none counts
    return {
      heat: requiredInt(map, wire.heat),
      audienceCount: requiredInt(map, wire.audienceCount),
      hostProgress: requiredInt(map, wire.hostProgress),
      giverCount: requiredInt(map, wire.giverCount),
    };
  });
  return figures ?? undefined;
}

/** Each member of each item is an event by its name. Unknown ones are passed over. */
function readRoomEvents(value: unknown) {
  const giftRuns: GiftMessage[] = [];
  const callEvents: RoomEvent<RoomCallEventKind>[] = [];
  const events: RoomEvent[] = [];
  const claimables: ClaimableItem[] = [];
  const take = (name: string, payload: JsonMap) => {
    const kind = findRoomEventKind(name);
    const callKind = findRoomCallEventKind(name);
    if (name === eventNames.giftRun) giftRuns.push(readGiftMessage(payload));
    else if (kind) events.push({ kind, payload });
    else if (callKind) callEvents.push({ kind: callKind, payload });
    else if (name === eventNames.claimable) claimables.push(readClaimableItem(payload));
  };
  for (const item of readJsonList(value, decodeJsonMap)) {
    for (const [name, told] of Object.entries(item)) readOrNull(() => take(name, decodeJsonMap(told)));
  }
  return { giftRuns: giftRuns.reverse(), callEvents, events, claimables };
}
