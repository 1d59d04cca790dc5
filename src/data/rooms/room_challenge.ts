import { enumeration, type MemberOf } from '#core/enumeration.ts';
import {
  decodeJsonMap,
  type JsonMap,
  JsonReadError,
  optionalText,
  readJsonList,
  requiredInt,
  requiredNumber,
  requiredText,
} from '#core/json.ts';
import { type MediaRef, readMediaRef } from '../media_ref.ts';
import { readUserProfileFromMap, type UserProfile } from '../people/user_profile.ts';
import { roomChallengeWire as wire } from './wire.ts';

/** An opponent that the people of a room drive away together with gifts. Part of the material catalogue. */
export interface ChallengeOpponent {
  readonly id: number;
  readonly movie: MediaRef | null;
  readonly avatarUrl: string;
  readonly pictureUrl: string;
}

/** The opponent's remaining strength, and those who have reduced it most. */
export interface ChallengeProgress {
  readonly left: number;
  readonly strength: number;
  /** Best first. */
  readonly helpers: readonly UserProfile[];
}

/** A running challenge, as the service announces it. */
export interface ChallengeStart {
  readonly id: number;
  readonly kind: number;
  readonly level: number;
  readonly opponentId: number;
  /** Milliseconds since 1970. */
  readonly startedAt: number;
  /** The displayed time falls by a hundredth of `total` every `interval` seconds. */
  readonly total: number;
  readonly interval: number;
  readonly progress: ChallengeProgress;
}

export const ChallengeResult = enumeration('ChallengeResult', {
  over: { code: 0 },
  won: { code: 1 },
  lost: { code: 2 },
  unknown: { code: -1 },
});
export type ChallengeResult = MemberOf<typeof ChallengeResult>;

export function readChallengeOpponent(value: unknown): ChallengeOpponent {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id),
    movie: readMediaRef(optionalText(map, wire.movieUrl)),
    avatarUrl: requiredText(map, wire.avatarUrl),
    pictureUrl: requiredText(map, wire.pictureUrl),
  };
}

export function readChallengeStart(map: JsonMap): ChallengeStart {
  const interval = requiredNumber(map, wire.interval);
  if (interval <= 0) throw new JsonReadError(`${wire.interval}: expected some time, got ${interval}`);
  return {
    id: requiredInt(map, wire.id),
    kind: requiredInt(map, wire.kind),
    level: requiredInt(map, wire.level),
    opponentId: requiredInt(map, wire.opponentId),
    startedAt: requiredInt(map, wire.startedAt),
    total: requiredInt(map, wire.total),
    interval,
    progress: readChallengeProgress(map),
  };
}

/** Keeps the remaining strength between zero and the total, whatever the service sends. */
export function readChallengeProgress(map: JsonMap): ChallengeProgress {
  const strength = Math.max(1, requiredInt(map, wire.strength));
  return {
    left: Math.min(Math.max(0, requiredInt(map, wire.left)), strength),
    strength,
    helpers: readJsonList(map[wire.helpers] ?? map[wire.givers], readUserProfileFromMap),
  };
}

export const readChallengeResult = (map: JsonMap): ChallengeResult =>
  ChallengeResult.withCode(map[wire.result], ChallengeResult.unknown);

/** Null when no challenge is running. */
export function readRunningChallenge(value: unknown): ChallengeStart | null {
  const challenge = decodeJsonMap(value)[wire.challenge];
  return challenge == null ? null : readChallengeStart(decodeJsonMap(challenge));
}
