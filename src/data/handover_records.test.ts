/*
 * Checks that collection summaries and editable items come back equal after they are written,
 * turned into JSON text and read again, and which bad members the readers turn into null and which
 * make them throw. The bad cases spread a changed member over a good record, so that this member
 * alone decides the outcome.
 */
import { expect, test } from 'vitest';
import { readCollectionSummary, writeCollectionSummary } from './posts/collection_summary.ts';
import { readEditableItem, writeEditableItem } from './posts/editable_item.ts';
import { handoverWire as wire } from './posts/wire.ts';

const clip = {
  [wire.id]: 4,
  [wire.position]: 2,
  [wire.seconds]: 31,
  [wire.url]: 'https://media.example/4.mp4?v=1',
};
const collection = { [wire.id]: '12', [wire.title]: '廊灯', [wire.tags]: ['夜'], [wire.lastClip]: clip };
const item = {
  [wire.id]: '12',
  [wire.coverUrl]: 'https://media.example/12.webp',
  [wire.title]: '廊灯',
  [wire.clipCount]: 8,
  [wire.waitingClips]: 1,
  [wire.wholePrice]: 500,
  [wire.clipPrice]: 90,
  [wire.freeClips]: 3,
};

test('records are equal after writing and reading them', () => {
  const summary = readCollectionSummary(collection);
  expect(summary.lastClip?.url.href).toBe(clip[wire.url]);
  // The detour through JSON text matters: an address held as a `URL` object becomes a plain string
  // there, and the reader has to rebuild it.
  expect(readCollectionSummary(JSON.stringify(writeCollectionSummary(summary)))).toEqual(summary);
  const address = new URL(clip[wire.url]);
  expect(readCollectionSummary({ ...collection, [wire.lastClip]: { ...clip, [wire.url]: address } })).toEqual(
    summary,
  );
  const series = readEditableItem(item);
  expect(readEditableItem(JSON.stringify(writeEditableItem(series)))).toEqual(series);
});

test.each([
  ['an address without a host', { [wire.lastClip]: { ...clip, [wire.url]: 'abc' } }, { lastClip: null }],
  ['no address', { [wire.lastClip]: {} }, { lastClip: null }],
  ['tags that are no list', { [wire.tags]: '夜' }, { tags: null }],
  ['a title that is a number', { [wire.title]: 5 }, { title: null }],
])('ignores %s in a collection', (_, members, expected) => {
  expect(readCollectionSummary({ ...collection, ...members })).toMatchObject(expected);
});

// The reads are wrapped in functions, so that they run inside `expect`; called directly, they
// would throw while the table is being built.
test.each([
  ['a tag that is no text', () => readCollectionSummary({ ...collection, [wire.tags]: [1] })],
  [
    'a clip without its id',
    () => readCollectionSummary({ ...collection, [wire.lastClip]: { ...clip, [wire.id]: null } }),
  ],
  ['a description that is a number', () => readEditableItem({ ...item, [wire.description]: 5 })],
])('refuses %s', (_, read) => {
  expect(read).toThrow();
});
