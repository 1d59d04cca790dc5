import { decodeJsonMap, requiredInt, requiredText } from '#core/json.ts';
import { bannerWire as wire } from './wire.ts';

/** Where a banner is shown, by the service's numbers. */
export const BannerPlace = { feed: 5, coins: 6, giftPanel: 7 } as const;

/** A banner: a picture that links to a page. */
export interface BannerEntry {
  readonly id: string;
  readonly imageUrl: string;
  readonly linkUrl: string;
  /** A value of `BannerPlace`. */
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
