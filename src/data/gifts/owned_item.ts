import { parseIsoDate } from '#core/iso_date.ts';
import { decodeJsonMap, optionalBool, optionalText, requiredInt, requiredText } from '#core/json.ts';
import { ownedItemWire as wire } from './wire.ts';

/** An item in the person's bag, with its count. */
export interface OwnedItem {
  readonly id: number;
  readonly name: string;
  readonly imageUrl: string;
  /** The service's number for the kind of item. */
  readonly kind: number;
  readonly count: number;
  readonly featured: boolean;
  readonly note: string | null;
  readonly expiresAt: Date | null;
}

/** The kind of name change cards. */
export const NAME_CARD = 13;
/** The kind of cards for a call with a host; usable only while the host takes calls. */
export const CALL_CARD = 20;

const cardKinds = [5, 6, 9, NAME_CARD, CALL_CARD, 25, 29];

/** Cards use another counting word than other items. */
export function isCard({ kind }: Pick<OwnedItem, 'kind'>): boolean {
  return cardKinds.includes(kind);
}

export function readOwnedItem(value: unknown): OwnedItem {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id),
    name: requiredText(map, wire.name),
    imageUrl: requiredText(map, wire.imageUrl),
    kind: requiredInt(map, wire.kind),
    count: requiredInt(map, wire.count),
    featured: optionalBool(map, wire.featured) ?? false,
    note: optionalText(map, wire.note),
    expiresAt: parseIsoDate(optionalText(map, wire.expiresAt) ?? ''),
  };
}
