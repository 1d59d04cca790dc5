import { enumeration, type MemberOf } from '#core/enumeration.ts';
import {
  coerceToInt,
  coerceToText,
  decodeJsonMap,
  optionalBool,
  optionalInt,
  optionalText,
  readJsonList,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import { type ContentItem, readContentItem } from './gifts/content_item.ts';
import { type Effect, type MediaRef, readEffect, readMediaRef } from './media_ref.ts';
import { type ChallengeOpponent, readChallengeOpponent } from './rooms/room_challenge.ts';
import { catalogueWire as wire } from './wire.ts';

/** The lists of the catalogue that can be requested. Decorations for all places share one list. */
export const CatalogKind = enumeration('CatalogKind', {
  gifts: { code: 'gifts' },
  giftTabs: { code: 'giftTabs' },
  badges: { code: 'badges' },
  bubbles: { code: 'bubbles' },
  avatarFrames: { code: 'avatarFrames' },
  seatFrames: { code: 'seatFrames' },
  namePlates: { code: 'namePlates' },
  profileCards: { code: 'profileCards' },
  rankingRows: { code: 'rankingRows' },
  roomBackgrounds: { code: 'roomBackgrounds' },
  chatBackgrounds: { code: 'chatBackgrounds' },
  entranceEffects: { code: 'entranceEffects' },
  cardSkins: { code: 'cardSkins' },
  eventKinds: { code: 'eventKinds' },
  levelBorders: { code: 'levelBorders' },
  namedPictures: { code: 'namedPictures' },
  entranceBanners: { code: 'entranceBanners' },
  materials: { code: 'materials' },
});
export type CatalogKind = MemberOf<typeof CatalogKind>;

/** Where a decoration is worn. */
export const DecorationPlace = enumeration('DecorationPlace', {
  other: { code: 0 },
  avatar: { code: 1 },
  seat: { code: 2 },
  name: { code: 3 },
  message: { code: 4 },
  entrance: { code: 5 },
  profileCard: { code: 6 },
  rankingRow: { code: 7 },
  roomBackground: { code: 8 },
  roomFrame: { code: 9 },
  giftBanner: { code: 10 },
  chatBackground: { code: 11 },
  callBackground: { code: 12 },
  postCover: { code: 18 },
  postCorner: { code: 19 },
  /** The background of the banner that announces someone entering a room. */
  entranceGround: { code: 20 },
  searchRow: { code: 21 },
  homeBackground: { code: 22 },
});
export type DecorationPlace = MemberOf<typeof DecorationPlace>;

/** What earns a decoration. The ids in its list are levels, grades or things of this kind. */
export const DecorationReason = enumeration('DecorationReason', {
  always: { code: 0 },
  level: { code: 1 },
  hostLevel: { code: 2 },
  noble: { code: 3 },
  grade: { code: 4 },
  /** A knight of the room, by level. */
  knight: { code: 5 },
  equipped: { code: 6 },
  ranking: { code: 7 },
  /** Keeping a knight level for a long time. */
  knightBonus: { code: 8 },
  event: { code: 9 },
  vip: { code: 10 },
});
export type DecorationReason = MemberOf<typeof DecorationReason>;

/** A catalogue entry with a still picture, an animation or both. */
interface PicturedEntry {
  readonly id: number;
  readonly imageUrl: string | null;
  readonly movie: MediaRef | null;
}

/** A tab of the gift panel. The gifts on it carry the same code. */
export interface GiftTab {
  readonly code: number;
  readonly name: string;
}

/** A chat bubble: a background with an ornament at its top and one at its bottom. */
export interface BubbleEntry {
  readonly id: number;
  readonly imageUrl: string | null;
  readonly top: { readonly imageUrl: string | null; readonly movie: MediaRef | null };
  readonly bottom: { readonly imageUrl: string | null; readonly movie: MediaRef | null };
}

/** A group of decorations: where they are worn, what earns them and how they look. */
export interface CatalogueEntry {
  readonly place: DecorationPlace;
  readonly reason: DecorationReason;
  readonly ids: readonly number[];
  readonly imageUrl: string | null;
  readonly movie: MediaRef | null;
  readonly width: number | null;
  readonly height: number | null;
  /** Anonymous users may wear it too. */
  readonly forMasked: boolean | null;
}

interface EntranceEffect {
  readonly id: number;
  readonly name: string | null;
  readonly effect: Effect | null;
}

/** A picture or an animation, by its id. */
export interface MaterialEntry {
  readonly id: number;
  readonly url: string;
  /** 1 for a picture, 2 for an animation. */
  readonly kind: number;
}

/** The material catalogue: all decorations that people, rooms and gifts refer to by id. */
export interface ConfigListBundle {
  readonly gifts: readonly ContentItem[];
  readonly giftTabs: readonly GiftTab[];
  readonly badges: readonly PicturedEntry[];
  readonly bubbles: readonly BubbleEntry[];
  readonly decorations: readonly CatalogueEntry[];
  readonly entranceEffects: readonly EntranceEffect[];
  readonly cardSkins: readonly PicturedEntry[];
  readonly eventKinds: readonly ChallengeOpponent[];
  readonly levelBorders: readonly { readonly level: number; readonly imageUrl: string | null }[];
  readonly namedPictures: readonly { readonly name: string; readonly url: string | null }[];
  readonly entranceBanners: readonly PicturedEntry[];
  readonly materials: readonly MaterialEntry[];
}

export function readConfigListBundle(value: unknown): ConfigListBundle {
  const map = decodeJsonMap(value);
  return {
    gifts: readJsonList(map[wire.gifts], readContentItem),
    giftTabs: readGiftTabs(map[wire.giftTabs]),
    badges: readJsonList(map[wire.badges], readBadge),
    bubbles: readJsonList(map[wire.bubbles], readBubble),
    decorations: readJsonList(map[wire.decorations], readCatalogueEntry),
    entranceEffects: readJsonList(map[wire.entranceEffects], readEntranceEffect),
    cardSkins: readJsonList(map[wire.cardSkins], readPicturedEntry),
    eventKinds: readJsonList(map[wire.eventKinds], readChallengeOpponent),
    levelBorders: readJsonList(map[wire.levelBorders], (item) => {
      const border = decodeJsonMap(item);
      return { level: coerceToInt(border[wire.level]) ?? 0, imageUrl: coerceToText(border[wire.url]) };
    }),
    namedPictures: readJsonList(map[wire.namedPictures], (item) => {
      const picture = decodeJsonMap(item);
      return { name: coerceToText(picture[wire.name]) ?? '', url: coerceToText(picture[wire.url]) };
    }),
    entranceBanners: readJsonList(map[wire.entranceBanners], readPicturedEntry),
    materials: readJsonList(map[wire.materials], readMaterial),
  };
}

/** Reads the tabs from a map of codes to names, in the order of their codes. */
function readGiftTabs(value: unknown): GiftTab[] {
  return Object.entries(decodeJsonMap(value)).flatMap(([key, name]) => {
    const code = coerceToInt(key);
    return code !== null && typeof name === 'string' ? [{ code, name }] : [];
  });
}

function readBadge(value: unknown): PicturedEntry {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id),
    imageUrl: requiredText(map, wire.imageUrl),
    movie: readMediaRef(optionalText(map, wire.movieUrl)),
  };
}

function readPicturedEntry(value: unknown): PicturedEntry {
  const map = decodeJsonMap(value);
  return {
    id: coerceToInt(map[wire.id]) ?? 0,
    imageUrl: coerceToText(map[wire.imageUrl]),
    movie: readMediaRef(coerceToText(map[wire.movieUrl])),
  };
}

function readBubble(value: unknown): BubbleEntry {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id),
    imageUrl: optionalText(map, wire.imageUrl),
    top: {
      imageUrl: optionalText(map, wire.topImageUrl),
      movie: readMediaRef(optionalText(map, wire.topMovieUrl)),
    },
    bottom: {
      imageUrl: optionalText(map, wire.bottomImageUrl),
      movie: readMediaRef(optionalText(map, wire.bottomMovieUrl)),
    },
  };
}

function readCatalogueEntry(value: unknown): CatalogueEntry {
  const map = decodeJsonMap(value);
  return {
    place: DecorationPlace.withCode(map[wire.place], DecorationPlace.other),
    reason: DecorationReason.withCode(map[wire.reason], DecorationReason.always),
    ids: readJsonList(map[wire.ids], coerceToInt),
    imageUrl: optionalText(map, wire.imageUrl),
    movie: readMediaRef(optionalText(map, wire.movieUrl)),
    width: optionalInt(map, wire.width),
    height: optionalInt(map, wire.height),
    forMasked: optionalBool(map, wire.forMasked),
  };
}

function readEntranceEffect(value: unknown): EntranceEffect {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id),
    name: optionalText(map, wire.name),
    effect: readEffect(optionalText(map, wire.movieUrl), map[wire.kind]),
  };
}

function readMaterial(value: unknown): MaterialEntry {
  const map = decodeJsonMap(value);
  return {
    id: coerceToInt(map[wire.id]) ?? 0,
    url: coerceToText(map[wire.url]) ?? '',
    kind: coerceToInt(map[wire.kind]) ?? 0,
  };
}
