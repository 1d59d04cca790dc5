/*
 * Reads the rows of room lists, and the topic names that rows refer to by `topicId`. Room and host
 * share one flat map, so `readFeedEntry` hands the whole map to the profile reader and then uses
 * that host for its own fallback. A row without room id, host or known kind throws; other missing
 * values become null or false.
 */
import { enumeration, type MemberOf } from '#core/enumeration.ts';
import {
  decodeJsonMap,
  filledText,
  JsonReadError,
  optionalBool,
  optionalInt,
  optionalText,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import type { RoomId } from '../ids.ts';
import { readUserProfileFromMap, type UserProfile } from '../people/user_profile.ts';
import { feedEntryWire as wire } from './wire.ts';

/**
 * The codes are the service's numbers and must stay as they are; the names are free to change.
 */
export const FeedEntryKind = enumeration('FeedEntryKind', { video: { code: 0 }, voice: { code: 1 } });
export type FeedEntryKind = MemberOf<typeof FeedEntryKind>;

/** A live room, as lists show it, with its host. */
export interface FeedEntry {
  readonly id: RoomId;
  readonly host: UserProfile;
  readonly kind: FeedEntryKind;
  readonly title: string | null;
  /** The cover, or else the host's picture. */
  readonly coverUrl: string | null;
  readonly audienceCount: number | null;
  readonly category: string | null;
  /** Selects the colour of the category. */
  readonly categoryIndex: number | null;
  readonly inContest: boolean;
  readonly hasBoxes: boolean;
  /** The room's topic; a `PostAuxEntry` may hold its name. */
  readonly topicId: number | null;
  /**
   * Stays null when the service does not say, unlike `inContest` and `hasBoxes`, which then become
   * false.
   */
  readonly tagged: boolean | null;
}

/** The name of a topic that several rooms share. */
export interface PostAuxEntry {
  readonly topicId: number;
  readonly name: string;
}

export function readPostAuxEntry(value: unknown): PostAuxEntry {
  const map = decodeJsonMap(value);
  return { topicId: requiredInt(map, wire.topicId), name: requiredText(map, wire.topicName) };
}

export function readFeedEntry(value: unknown): FeedEntry {
  const map = decodeJsonMap(value);
  // No fallback member is given, so code 1 finds `voice`, while 5 finds nothing and the row is
  // refused.
  const kind = FeedEntryKind.withCode(map[wire.kind]);
  if (!kind) throw new JsonReadError(`${wire.kind}: unknown`);
  const host = readUserProfileFromMap(map);
  // `filledText` passes over an empty cover, which `??` alone would keep, so the host's picture is
  // used; the result is null if that is missing too.
  return {
    id: requiredText(map, wire.roomId),
    host,
    kind,
    title: optionalText(map, wire.title),
    coverUrl: filledText(map, wire.coverUrl) ?? host.avatarUrl,
    audienceCount: optionalInt(map, wire.audienceCount),
    category: optionalText(map, wire.category),
    categoryIndex: optionalInt(map, wire.categoryIndex),
    inContest: optionalBool(map, wire.inContest) ?? false,
    hasBoxes: optionalBool(map, wire.hasBoxes) ?? false,
    topicId: optionalInt(map, wire.topicId),
    tagged: optionalBool(map, wire.tagged),
  };
}
