import { enumeration, type MemberOf } from '#core/enumeration.ts';
import {
  decodeJsonMap,
  optionalInt,
  optionalMap,
  optionalText,
  requiredBool,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import { readUserProfileFromMap, type UserProfile } from './user_profile.ts';
import { itemWire as wire } from './wire.ts';

export const RecordKind = enumeration('RecordKind', { live: { code: 0 }, replay: { code: 7 } });
export type RecordKind = MemberOf<typeof RecordKind>;

/** Something that a person made, as grids and lists show it. */
export interface LabeledItem {
  readonly id: string;
  readonly imageUrl: string;
  readonly caption: string;
  readonly author: UserProfile;
  readonly count: number;
  readonly kind: RecordKind | null;
}

export function readLabeledItemFromJson(value: unknown): LabeledItem {
  const map = decodeJsonMap(value);
  return {
    id: requiredText(map, wire.id),
    imageUrl: requiredText(map, wire.imageUrl, wire.coverUrl),
    caption: requiredText(map, wire.caption),
    author: readUserProfileFromMap(map),
    count: requiredInt(map, wire.count),
    kind: RecordKind.withCode(map[wire.kind]) ?? null,
  };
}

export interface CategoryEntry {
  readonly id: number;
  readonly name: string;
  readonly count: number | null;
  readonly imageUrl: string | null;
  /** While a finger lies on it. */
  readonly pressedImageUrl: string | null;
}

export function readCategoryEntry(value: unknown): CategoryEntry {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id, wire.categoryId),
    name: requiredText(map, wire.name, wire.categoryName),
    count: optionalInt(map, wire.itemCount),
    imageUrl: optionalText(map, wire.imageUrl),
    pressedImageUrl: optionalText(map, wire.pressedImageUrl),
  };
}

/** What opening an item costs. */
export interface UnlockOffer {
  /** In coins. */
  readonly price: number;
  /** Whether tickets open it too; they are given, not bought. */
  readonly takesTickets: boolean;
  readonly ticketCost: number | null;
  readonly ownTickets: number | null;
}

/** What only the item's own page needs. */
export interface OpenedItem {
  readonly item: LabeledItem;
  readonly videoUrl: string | null;
  /** Null once it is open to the person. */
  readonly offer: UnlockOffer | null;
}

export function readOpenedItem(value: unknown): OpenedItem {
  const map = decodeJsonMap(value);
  const offer = optionalMap(map, wire.offer);
  return {
    item: readLabeledItemFromJson(map),
    videoUrl: optionalText(map, wire.videoUrl),
    offer: offer && {
      price: requiredInt(offer, wire.price),
      takesTickets: requiredBool(offer, wire.takesTickets),
      ticketCost: optionalInt(offer, wire.ticketCost),
      ownTickets: optionalInt(offer, wire.ownTickets),
    },
  };
}

/** Where the page of an item was opened from, as its reports say. */
export const ItemOrigin = enumeration('ItemOrigin', {
  home: { code: 0 },
  list: { code: 1 },
});
export type ItemOrigin = MemberOf<typeof ItemOrigin>;

/** Which list of items a page of them shows. */
export const ItemGridKind = enumeration('ItemGridKind', {
  all: { code: 0 },
  category: { code: 1 },
  featured: { code: 2 },
});
export type ItemGridKind = MemberOf<typeof ItemGridKind>;
