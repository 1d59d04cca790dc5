/*
 * Feeds `readRoomUpdate` with server data built from the wire names and checks which members come
 * out. The cases fix what is dropped as a whole, such as the figures or too many lines, and what
 * is dropped item by item, such as people, lines and events.
 */
import { expect, test } from 'vitest';
import { roomUserWire as person } from '#data/people/wire.ts';
import {
  roomContestEventWire,
  roomEventWire,
  roomRecordEventWire,
  roomMessageWire as said,
} from '#data/rooms/wire.ts';
import { roomServerWire as wire } from '../wire.ts';
import { readRoomUpdate } from './room_update.ts';

/**
 * Members without data are undefined, and the round trip through JSON removes them, so a result
 * shows just what was read.
 */
const told = (data: object) => JSON.parse(JSON.stringify(readRoomUpdate({ ...data })));
const line = (id: number) => ({ [person.userId]: '7', [said.lineId]: id, [said.text]: 'a' });
const figures = {
  [wire.heat]: 9,
  [wire.peakHeat]: 20,
  [wire.audienceCount]: 3,
  [wire.hostProgress]: 40,
  [wire.peakAudience]: 5,
  [wire.giverCount]: 2,
};
const gift = {
  [person.userId]: '7',
  [said.giftId]: 101,
  [said.giftName]: '灯笼',
  [said.giftCount]: 1,
  [said.receiverId]: '9',
};

test('figures are read all together or not at all, even those that are not shown', () => {
  expect(told({ [wire.figures]: figures })).toEqual({
    figures: { heat: 9, audienceCount: 3, hostProgress: 40, giverCount: 2 },
  });
  // The peak is not part of the result, but it is required, so null there drops the other figures
  // too.
  expect(told({ [wire.figures]: { ...figures, [wire.peakHeat]: null } })).toEqual({});
});

test.each([
  [111, 111],
  [112, undefined],
])('of %i lines at once it keeps %s', (count, expected) => {
  const lines = Array.from({ length: count }, (_, at) => line(at));
  expect(told({ [wire.lines]: lines }).lines?.length).toBe(expected);
});

test('an unreadable item does not drop the others', () => {
  // Person 9 has a readable id but no flag, so `hasAnyUserFlag` filters it out.
  const people = [
    { [person.userId]: 7 },
    { [person.userId]: '8', [person.vip]: true },
    { [person.userId]: '9' },
  ];
  const news = told({ [wire.arrivals]: people, [wire.lines]: [line(1), { ...line(2), [said.text]: 5 }] });
  expect(news.arrivals.map(({ id }: { id: string }) => id)).toEqual(['8']);
  expect(news.lines.map(({ id }: { id: number }) => id)).toEqual([1]);
});

test('each gift gets a line, a combo gets one at its end', () => {
  const news = told({
    [wire.gifts]: [gift, { ...gift, [said.runId]: 'a' }],
    [wire.events]: [{ [roomRecordEventWire.giftRun]: { ...gift, [said.giftCount]: 9 } }],
  });
  expect(news.gifts).toHaveLength(2);
  // The combo's line comes from its `giftRun` event with 9, placed before the single gift with 1.
  // The gift with a `runId` appears only in `gifts`.
  expect(news.giftMessages.map(({ giftCount }: { giftCount: number }) => giftCount)).toEqual([9, 1]);
  expect(told({ [wire.gifts]: [{ ...gift, [said.runId]: 'a' }] }).giftMessages).toBeUndefined();
});

test('reads events by name, and skips unknown and unreadable ones', () => {
  // Each name is read on its own, so the empty claimable fails without losing the removal beside
  // it. A payload may also be JSON text, as in the contest event.
  const news = told({
    [wire.events]: [
      { nobody_knows: {}, [roomEventWire.removal]: { a: 1 }, [roomRecordEventWire.claimable]: {} },
      { [roomContestEventWire.started]: '{"b":2}' },
      { [roomRecordEventWire.claimable]: { itemId: 'c', opensAt: 5 } },
    ],
  });
  expect(news).toEqual({
    events: [{ kind: 'removal', payload: { a: 1 } }],
    contestEvents: [{ kind: 'started', payload: { b: 2 } }],
    claimables: [{ itemId: 'c', opensAt: 5 }],
  });
});
