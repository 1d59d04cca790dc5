/*
 * Builds a complete gift from defaults; `change` is spread last, so `newGift({ price: 5 })` costs
 * 5 instead of 30.
 */
import { type ContentItem, PriceKind } from '#data/gifts/content_item.ts';

/** A gift on the panel's first tab. */
export function newGift(change: Partial<ContentItem> = {}): ContentItem {
  return {
    id: 1,
    name: '玫瑰',
    pictureUrl: '',
    kind: 0,
    tab: 1,
    price: 30,
    priceKind: PriceKind.coins,
    description: null,
    tagText: null,
    tagLevel: null,
    marked: null,
    effect: null,
    ...change,
  };
}
