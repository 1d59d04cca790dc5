import {
  decodeJsonMap,
  optionalInt,
  optionalText,
  readJsonList,
  requiredBool,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import { readUserProfileFromMap, type UserProfile } from '../people/user_profile.ts';
import { seriesClipWire as wire } from './wire.ts';

/** A clip in the list of its series. */
export interface SeriesClip {
  readonly id: number;
  /** Starts at 1. */
  readonly number: number;
  readonly title: string;
  readonly coverUrl: string;
  readonly seconds: number;
  readonly playCount: number;
  /** Open to everyone; with `limited`, only for a short time. */
  readonly free: boolean;
  readonly limited: boolean;
  /** Open to this person. */
  readonly unlocked: boolean;
}

/** The state of a series, by the service's numbers. Any other number only says that the series exists. */
export const SeriesStatus = { ongoing: 0, finished: 1, paused: 2, announced: 4 } as const;

export interface SeriesDetail {
  readonly id: string;
  readonly title: string | null;
  readonly status: number | null;
  readonly playCount: number | null;
  readonly clips: readonly SeriesClip[];
}

/** The data of a clip's page. */
export interface ClipPost {
  readonly clipId: number;
  readonly title: string;
  readonly author: UserProfile;
  readonly liked: boolean;
  readonly likeCount: number;
  /** Null while the clip is locked. */
  readonly videoUrl: string | null;
  /** Prices in coins: of this clip and of the whole series. */
  readonly clipPrice: number;
  readonly wholePrice: number | null;
  /** A page that offers another way to get the clip. */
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
  const id = requiredInt(map, wire.clipId);
  return {
    id,
    number: optionalInt(map, wire.number) ?? id, // some services number the clips by their ids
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
