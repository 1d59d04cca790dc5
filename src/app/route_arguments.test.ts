/*
 * Feeds the readers of route arguments with good and bad input. The first table lists what still
 * opens a page, the second what must throw.
 */
import { expect, test } from 'vitest';
import { ItemGridKind } from '#data/labeled_item.ts';
import { RoomOpenMode } from '#live_room/room_open_mode.ts';
import * as argumentsOf from './route_arguments.ts';

// These readers run while the table is built, so one that throws here stops the whole file and not
// just its own row.
test.each<[string, unknown, object]>([
  ['a room of the feed', argumentsOf.liveRoom({ roomId: '7', mode: 2 }), { mode: RoomOpenMode.grid }],
  ['a room from nowhere known', argumentsOf.liveRoom({ roomId: '7', mode: 9 }), { mode: RoomOpenMode.link }],
  ['items of no known kind', argumentsOf.itemGrid(undefined), { kind: ItemGridKind.all }],
  ['a series that cannot be read', argumentsOf.itemEditor({ editedSeries: { id: 7 } }), { item: null }],
  ['coins in words', argumentsOf.topUp({ coins: '5' }), { requiredAmount: 0 }],
])('a page opens for %s', (_, read, expected) => {
  // Compares the listed properties alone and ignores others, such as an undefined visitKey.
  expect(read).toMatchObject(expected);
});

// Wrapped in functions, so that the error arises inside `expect`.
test.each([
  ['a room without its id', () => argumentsOf.liveRoom({})],
  ['an item without its id', () => argumentsOf.itemViewer({ items: {} })],
  ['a call without its report', () => argumentsOf.call({ itemId: 1 })],
  ['a picture that is no file', () => argumentsOf.imageCrop({ file: 'a.png', ratio: 1 })],
  ['uploads of nobody', () => argumentsOf.transfers(undefined)],
  ['a web page whose address is a text', () => argumentsOf.webPage({ address: 'https://a.example' })],
])('no page opens for %s', (_, read) => {
  // The word keeps an unrelated TypeError from passing as a refusal.
  expect(read).toThrow(/expected/);
});
