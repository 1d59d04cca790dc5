import {
  decodeJsonMap,
  optionalInt,
  optionalText,
  readJsonList,
  requiredBool,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import { readUserProfileFromMap, type UserProfile } from './user_profile.ts';
import { seriesClipWire as wire } from './wire.ts';

/** One clip in the list of its series. */
export interface SeriesClip {
  readonly id: number;
  /** 1 for the first. */
  readonly number: number;
  readonly title: string;
  readonly coverUrl: string;
  readonly seconds: number;
  readonly playCount: number;
  /** Open to everyone; `limited` to them for a short time only. */
  readonly free: boolean;
  readonly limited: boolean;
  /** Open to this person. */
  readonly unlocked: boolean;
}

/** How far a series has come, by the service's numbers. It has others that say no more than that it is there. */
export const SeriesStatus = { ongoing: 0, finished: 1, paused: 2, announced: 4 } as const;

export interface SeriesDetail {
  readonly id: string;
  readonly title: string | null;
  readonly status: number | null;
  readonly playCount: number | null;
  readonly clips: readonly SeriesClip[];
}

/** What the page of one clip shows. */
export interface ClipPost {
  readonly clipId: number;
  readonly title: string;
  readonly author: UserProfile;
  readonly liked: boolean;
  readonly likeCount: number;
  /** None while it is locked. */
  readonly videoUrl: string | null;
  /** What opening costs in coins: this clip, the whole series. */
  readonly clipPrice: number;
  readonly wholePrice: number | null;
  /** A page on which it can be had another way. */
  readonly offerUrl: string | null;
}

export function readSeriesDetail(value: unknown): SeriesDetail {
  const map = decodeJsonMap(value);
  return {
    id: requiredText(map, wire.id),
    title: optionalText(map, wire.title),
    status: optionalInt(map, wire.status),
    playCount: optionalInt(map, wire.playCount),
    clips: readJsonList(map[wire.clips], readSeriesClip).sort((a, b) => a.number - b.number),
  };
}

function readSeriesClip(value: unknown): SeriesClip {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.clipId),
    number: requiredInt(map, wire.number),
    title: requiredText(map, wire.title),
    coverUrl: requiredText(map, wire.coverUrl),
    seconds: requiredInt(map, wire.seconds),
    playCount: requiredInt(map, wire.playCount),
    free: requiredBool(map, wire.free),
    limited: requiredBool(map, wire.limited),
    unlocked: requiredBool(map, wire.unlocked),
  };
}

export function readClipPost(value: unknown): ClipPost {
  const map = decodeJsonMap(value);
  return {
    clipId: requiredInt(map, wire.clipId),
    title: requiredText(map, wire.title),
    author: readUserProfileFromMap(map[wire.author]),
    liked: requiredBool(map, wire.liked),
    likeCount: requiredInt(map, wire.likeCount),
    videoUrl: optionalText(map, wire.videoUrl),
    clipPrice: requiredInt(map, wire.clipPrice),
    wholePrice: optionalInt(map, wire.wholePrice),
    offerUrl: optionalText(map, wire.offerUrl),
  };
}
