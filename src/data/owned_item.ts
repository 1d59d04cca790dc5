import { parseIsoDate } from '#core/iso_date.ts';
import { decodeJsonMap, optionalBool, optionalText, requiredInt, requiredText } from '#core/json.ts';
import { ownedItemWire as wire } from './wire.ts';

/** Something of which the person has so many, to give away or to use. */
export interface OwnedItem {
  readonly id: number;
  readonly name: string;
  readonly imageUrl: string;
  /** As the service numbers them. */
  readonly kind: number;
  readonly count: number;
  readonly featured: boolean;
  readonly note: string | null;
  readonly expiresAt: Date | null;
}

/** The kind of cards for a change of name. */
export const NAME_CARD = 13;
/** The kind of cards for a call with a host, and only while they take calls. */
export const CALL_CARD = 20;

const cardKinds = [5, 6, 9, NAME_CARD, CALL_CARD, 25, 29];

/** Cards are counted with another word than other things. */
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
