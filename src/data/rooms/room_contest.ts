import { enumeration, type MemberOf } from '#core/enumeration.ts';
import {
  decodeJsonMap,
  type JsonMap,
  optionalInt,
  readJsonList,
  readOrNull,
  requiredBool,
  requiredInt,
  requiredText,
  requiredTexts,
} from '#core/json.ts';
import type { UserId } from '../ids.ts';
import { readUserProfileFromMap, type UserProfile } from '../people/user_profile.ts';
import { roomContestWire as wire } from './wire.ts';

/** A timed contest between the hosts of two rooms. Times are in milliseconds since 1970. */
export interface RoomCallRecord {
  readonly id: number;
  readonly peerId: UserId;
  readonly startsAt: number;
  /** Gifts count until then; afterwards the loser carries out the forfeit. */
  readonly turnsAt: number;
  readonly endsAt: number;
}

/** The scores of both rooms, with their top givers. */
export interface RoomTally {
  readonly ownScore: number;
  readonly peerScore: number;
  readonly ownGivers: readonly UserProfile[];
  readonly peerGivers: readonly UserProfile[];
}

export const RoomOutcomeKind = enumeration('RoomOutcomeKind', {
  draw: { code: 0 },
  lost: { code: 1 },
  won: { code: 2 },
  unknown: { code: -1 },
});
export type RoomOutcomeKind = MemberOf<typeof RoomOutcomeKind>;

/** What the loser's room must give to spare its host the forfeit, and what it has given. */
export interface ContestStatus {
  readonly id: number;
  readonly needed: number;
  readonly given: number;
}

interface RoomOutcome {
  readonly outcome: RoomOutcomeKind;
  readonly tally: RoomTally;
  readonly status: ContestStatus;
}

/** A contest that was already running when the person entered the room. */
export interface RoomCallSnapshot extends RoomCallRecord {
  readonly tally: RoomTally;
  /** Null until the contest is decided. */
  readonly result: RoomOutcome | null;
}

export interface ContestEnd {
  readonly id: number;
  /** Another contest with the same host follows, so both pictures stay side by side. */
  readonly keepsLayout: boolean;
  readonly nextId: number | null;
}

export function readRoomCallRecord(map: JsonMap): RoomCallRecord {
  return {
    id: requiredInt(map, wire.id),
    peerId: requiredText(map, wire.peerId),
    startsAt: requiredInt(map, wire.startsAt),
    turnsAt: requiredInt(map, wire.turnsAt),
    endsAt: requiredInt(map, wire.endsAt),
  };
}

export function readRoomTally(map: JsonMap): RoomTally {
  return {
    ownScore: requiredInt(map, wire.ownScore),
    peerScore: requiredInt(map, wire.peerScore),
    ownGivers: readJsonList(map[wire.ownGivers], readUserProfileFromMap),
    peerGivers: readJsonList(map[wire.peerGivers], readUserProfileFromMap),
  };
}

export function readContestStatus(map: JsonMap): ContestStatus {
  return {
    id: requiredInt(map, wire.id),
    needed: requiredInt(map, wire.needed),
    given: requiredInt(map, wire.given),
  };
}

export function readRoomOutcome(map: JsonMap): RoomOutcome {
  return {
    outcome: RoomOutcomeKind.withCode(map[wire.outcome], RoomOutcomeKind.unknown),
    tally: readRoomTally(map),
    status: readContestStatus(map),
  };
}

export function readContestEnd(map: JsonMap): ContestEnd {
  return {
    id: requiredInt(map, wire.id),
    keepsLayout: requiredBool(map, wire.keepsLayout),
    nextId: optionalInt(map, wire.nextId),
  };
}

/** Reads the end of a contest that was broken off. */
export function readContestClose(map: JsonMap): ContestEnd {
  requiredText(map, wire.reason);
  return { id: requiredInt(map, wire.id), keepsLayout: false, nextId: null };
}

/** Null when there is no contest. */
export function readRoomCallSnapshot(value: unknown): RoomCallSnapshot | null {
  const contest = decodeJsonMap(value)[wire.contest];
  if (contest == null) return null;
  const map = decodeJsonMap(contest);
  return {
    ...readRoomCallRecord(map),
    tally: readRoomTally(map),
    result: readOrNull(() => readRoomOutcome(map)), // null until the map also holds the result
  };
}

/** A section of the rules on which the hosts have agreed. */
export interface RulesSection {
  readonly title: string;
  readonly lines: readonly string[];
}

export function readRulesSection(value: unknown): RulesSection {
  const map = decodeJsonMap(value);
  return { title: requiredText(map, wire.title), lines: requiredTexts(map, wire.lines) };
}
