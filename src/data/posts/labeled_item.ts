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
import { readUserProfileFromMap, type UserProfile } from '../people/user_profile.ts';
import { itemWire as wire } from './wire.ts';

export const RecordKind = enumeration('RecordKind', { live: { code: 0 }, replay: { code: 7 } });
export type RecordKind = MemberOf<typeof RecordKind>;

/** A post, as grids and lists show it. */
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

/** A category of posts. */
export interface CategoryEntry {
  readonly id: number;
  readonly name: string;
  readonly count: number | null;
  readonly imageUrl: string | null;
  /** Shown while the entry is pressed. */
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

/** The price of unlocking a post. */
export interface UnlockOffer {
  /** In coins. */
  readonly price: number;
  /** Whether tickets unlock it too; tickets are given, not bought. */
  readonly takesTickets: boolean;
  readonly ticketCost: number | null;
  readonly ownTickets: number | null;
}

/** Details that only the page of a post needs. */
export interface OpenedItem {
  readonly item: LabeledItem;
  readonly videoUrl: string | null;
  /** Null when the person has unlocked the post. */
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

/** The place from which a post was opened, for reports. */
export const ItemOrigin = enumeration('ItemOrigin', {
  home: { code: 0 },
  list: { code: 1 },
});
export type ItemOrigin = MemberOf<typeof ItemOrigin>;

/** The list of posts that a grid page shows. */
export const ItemGridKind = enumeration('ItemGridKind', {
  all: { code: 0 },
  category: { code: 1 },
  featured: { code: 2 },
});
export type ItemGridKind = MemberOf<typeof ItemGridKind>;
