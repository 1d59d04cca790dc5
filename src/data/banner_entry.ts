import { decodeJsonMap, requiredInt, requiredText } from '#core/json.ts';
import { bannerWire as wire } from './wire.ts';

/** A picture over a page that leads to another one. */
export interface BannerEntry {
  readonly id: string;
  readonly imageUrl: string;
  readonly linkUrl: string;
  /** Where it belongs, as the service numbers the places. */
  readonly kind: number;
}

export function readBannerEntry(value: unknown): BannerEntry {
  const map = decodeJsonMap(value);
  return {
    id: requiredText(map, wire.id),
    imageUrl: requiredText(map, wire.imageUrl),
    linkUrl: requiredText(map, wire.linkUrl),
    kind: requiredInt(map, wire.kind),
  };
}
