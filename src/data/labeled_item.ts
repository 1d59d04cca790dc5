import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { decodeJsonMap, optionalInt, requiredInt, requiredText } from '#core/json.ts';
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
}

export function readCategoryEntry(value: unknown): CategoryEntry {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id, wire.categoryId),
    name: requiredText(map, wire.name, wire.categoryName),
    count: optionalInt(map, wire.itemCount),
  };
}
