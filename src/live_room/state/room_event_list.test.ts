/*
 * Checks how the list of a room's events follows its three sources: the entry answer, live
 * messages and a separately requested summary. The first test covers filtering, pointing at events
 * and asking again after a change. The other two hold back answers to reverse their order of
 * arrival and expect the newer data to stay.
 */
import { expect, test } from 'vitest';
import type { RoomEventKind } from '#data/rooms/room_events.ts';
import { roomDetailWire } from '#data/rooms/wire.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { roomRequests, roomEventListWire as wire } from '../wire.ts';
import { RoomEventList } from './room_event_list.ts';

/**
 * A complete, visible event; the fields in `more` come last in the spread and replace the
 * defaults.
 */
const item = (eventId: number, more: object = {}) => ({
  ...{ eventId, visible: true, eventType: 1, title: '点灯', iconUrl: '', reached: 0, goal: 9 },
  ...{ place: 0, level: 1, points: 0, ...more },
});

test('points at new events, even those that are not listed', async () => {
  const { room, gateway, receive } = new TestRoom();
  releaseAfterTest(room);
  const aim = (state: unknown) => ({ [wire.aimId]: 1, [wire.aimName]: '一万热度', [wire.aimState]: state });
  // States 2, 1 and '?' are expected as reached, begun and open. The fourth aim has neither id nor
  // name and is dropped, so four entries give three.
  const aims = [aim(2), aim(1), aim('?'), { [wire.aimState]: 2 }];
  gateway.answer(roomRequests.eventsPath, { [wire.note]: '灯会', [wire.aims]: aims });
  const list = releaseAfterTest(new RoomEventList(room));
  const shown: unknown[] = [];
  // The emitter sends either an event or the word 'summary'; events are reduced to their ids for
  // comparison.
  list.shown.listen((one) => shown.push(one === 'summary' ? one : one.eventId));
  room.start();
  await expect.poll(() => list.summary.value?.note).toBe('灯会');
  expect(list.summary.value?.aims.map(({ name }) => name)).toEqual(['reached', 'begun', 'open']);

  const tell = (...items: object[]) =>
    receive({ events: [{ kind: 'activities', payload: { [wire.items]: items } }] });
  tell(item(1));
  // The broken third item must not cost the two readable ones beside it.
  tell(item(1), item(2), { [wire.eventId]: 'broken' });
  tell(item(1), item(2));
  tell(item(1), item(3, { visible: false }));
  expect(shown).toEqual([1, 2, 1, 3]);
  // The last message replaces the earlier lists: 2 is gone, and the hidden 3 is left out although
  // it was pointed at.
  expect(list.items.value.map(({ eventId }) => eventId)).toEqual([1]);

  const changed = (roomId: string) => ({
    kind: 'activitiesChanged' as RoomEventKind,
    payload: { [wire.roomId]: roomId },
  });
  // Only the id 9001 belongs to this room. The two matching notices arrive together and lead to
  // one new request, which with the one from entering makes two.
  receive({ events: [changed('another'), changed('9001'), changed('9001')] });
  await expect.poll(() => shown.at(-1)).toBe('summary');
  expect(gateway.callsOf(roomRequests.eventsPath)).toHaveLength(2);
});

test('the late list from entering does not replace a newer one', async () => {
  const { room, gateway, receive } = new TestRoom();
  releaseAfterTest(room);
  // The entry answer carries the event with `reached` at 0, while the live message below says 3.
  gateway.answer(roomRequests.entryPath, { [roomDetailWire.lines]: [item(1)] });
  const entry = gateway.hold(roomRequests.entryPath);
  const list = releaseAfterTest(new RoomEventList(room));
  room.start();
  await new Promise((resolve) => setTimeout(resolve));
  receive({ events: [{ kind: 'activities', payload: { [wire.items]: [item(1, { reached: 3 })] } }] });
  entry.release();
  // Waits until the room has the late answer; checked earlier, the list could not have been
  // overwritten yet.
  await expect.poll(() => room.entry.value?.lines).toHaveLength(1);
  expect(list.items.value[0]?.reached).toBe(3);
});

test('a late answer does not replace a newer one', async () => {
  const { room, gateway, receive } = new TestRoom();
  releaseAfterTest(room);
  const first = gateway.hold(roomRequests.eventsPath);
  const list = releaseAfterTest(new RoomEventList(room));
  room.start();
  // A second hold, so that the repeated request can be let go before the first.
  const second = gateway.hold(roomRequests.eventsPath);
  // Each poll sends another change notice and counts the requests so far, until a second one is
  // out.
  const askedAgain = () => {
    receive({ events: [{ kind: 'activitiesChanged', payload: { [wire.roomId]: '9001' } }] });
    return gateway.callsOf(roomRequests.eventsPath).length;
  };
  await expect.poll(askedAgain).toBeGreaterThan(1);
  gateway.answer(roomRequests.eventsPath, { [wire.note]: '新' });
  second.release();
  await expect.poll(() => list.summary.value?.note).toBe('新');
  // The gateway's answer is changed before each release, so the request made first brings the old
  // note last.
  gateway.answer(roomRequests.eventsPath, { [wire.note]: '旧' });
  first.release();
  // Gives the old answer time to arrive, as an unchanged note cannot be polled for.
  await new Promise((resolve) => setTimeout(resolve));
  expect(list.summary.value?.note).toBe('新');
});
