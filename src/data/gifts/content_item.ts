import { enumeration, type MemberOf } from '#core/enumeration.ts';
import {
  asIntOrNull,
  decodeJsonMap,
  JsonReadError,
  optionalBool,
  optionalInt,
  optionalText,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import { type Effect, readEffect } from '../media_ref.ts';
import { giftWire as wire } from './wire.ts';

export const PriceKind = enumeration('PriceKind', { points: { code: 0 }, coins: { code: 1 } });
export type PriceKind = MemberOf<typeof PriceKind>;

/** The kind of gift that counts for the tasks of a room. */
export const TASK_GIFT = 5;

/** A gift that can be sent. */
export interface ContentItem {
  readonly id: number;
  readonly name: string;
  readonly pictureUrl: string;
  /** The service's number for the kind of gift; -1 when missing. */
  readonly kind: number;
  /** The code of the tab that shows the gift; 0 for none. */
  readonly tab: number;
  /** In coins; zero for a free gift. */
  readonly price: number;
  readonly priceKind: PriceKind;
  readonly description: string | null;
  readonly tagText: string | null;
  readonly tagLevel: number | null;
  readonly marked: boolean | null;
  readonly effect: Effect | null;
}

export function readContentItem(value: unknown): ContentItem {
  const map = decodeJsonMap(value);
  const priceKind = PriceKind.withCode(map[wire.priceKind]);
  if (!priceKind) throw new JsonReadError(`${wire.priceKind}: unknown`);
  return {
    id: requiredInt(map, wire.id),
    name: requiredText(map, wire.name),
    pictureUrl: requiredText(map, wire.pictureUrl, wire.iconUrl, wire.imageUrl),
    kind: asIntOrNull(map[wire.kind]) ?? -1,
    tab: optionalInt(map, wire.tab) ?? 0,
    price: requiredInt(map, wire.price),
    priceKind,
    description: optionalText(map, wire.description),
    tagText: optionalText(map, wire.tagText),
    tagLevel: optionalInt(map, wire.tagLevel),
    marked: optionalBool(map, wire.marked),
    effect: readEffect(optionalText(map, wire.effectUrl), map[wire.effectKind]),
  };
}
