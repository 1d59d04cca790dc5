/*
 * Checks how readConfigListBundle turns a raw catalogue into typed lists. Missing lists come back
 * empty, and an unreadable entry is dropped without losing the rest of its list.
 */
import { expect, test } from 'vitest';
import { DecorationPlace, readConfigListBundle } from './config_list_bundle.ts';
import { giftWire } from './gifts/wire.ts';
import { EffectKind } from './media_ref.ts';
import { catalogueWire as wire } from './wire.ts';

test('missing lists are empty', () => {
  expect(Object.values(readConfigListBundle({}))).toEqual(Array(12).fill([]));
});

test('reads the lists and leaves out unreadable entries', () => {
  const gift = { [giftWire.id]: 1, [giftWire.name]: '玫瑰', [giftWire.price]: 1, [giftWire.priceKind]: 0 };
  const bundle = readConfigListBundle({
    [wire.gifts]: [
      { ...gift, [giftWire.imageUrl]: 'rose.webp', [giftWire.effectUrl]: 'rose.svga?v=2' },
      { ...gift, [giftWire.id]: 2 },
      { ...gift, [giftWire.iconUrl]: 'tea.webp', [giftWire.priceKind]: 7 },
    ],
    [wire.giftTabs]: { 1: '热门', other: '其他', 2: '专属', 3: 5 },
    [wire.decorations]: [{ [wire.place]: 13, [wire.ids]: [3, '4', null, 'x'] }],
    [wire.entranceEffects]: [{ [wire.id]: 5, [wire.movieUrl]: '' }, { [wire.name]: '无名' }],
    [wire.materials]: [{ [wire.id]: '9', [wire.url]: 'a.png', [wire.kind]: 1 }],
  });
  // The second gift has no picture under any accepted name and the third has the unknown price
  // kind 7, so only the first remains.
  expect(bundle.gifts).toMatchObject([
    {
      pictureUrl: 'rose.webp',
      tab: 0,
      effect: { kind: EffectKind.unknown, media: { address: 'rose.svga?v=2', fileKind: 'movie' } },
    },
  ]);
  // The key `other` is no number and the name 5 is no text, so both tabs are dropped.
  expect(bundle.giftTabs).toEqual([
    { code: 1, name: '热门' },
    { code: 2, name: '专属' },
  ]);
  // No place has the code 13, so it falls back to `other`.
  expect(bundle.decorations).toMatchObject([{ place: DecorationPlace.other, ids: [3, 4] }]);
  expect(bundle.entranceEffects).toEqual([{ id: 5, name: null, effect: null }]);
  expect(bundle.materials).toEqual([{ id: 9, url: 'a.png', kind: 1 }]);
});
