/*
 * Checks which activities a room offers, when one of them is selected and how the countdown to the
 * boxes runs. A helper enters a test room with a chosen number of boxes and opening time, collects
 * the emitted indexes and returns a function that sends events. The clock is faked, so remaining
 * times are exact.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { RoomEventKind } from '#data/rooms/room_events.ts';
import { RoomMode } from '#data/rooms/room_lists.ts';
import {
  roomDetailWire as detail,
  roomEventPayloadWire as event,
  roomListWire as listed,
} from '#data/rooms/wire.ts';
import { unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { roomRequests as wire } from '../wire.ts';
import { RoomActivities } from './room_activities.ts';

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }));

async function enter({ boxes = 1, opensAt = 0 } = {}) {
  const { room, gateway, receive } = new TestRoom();
  releaseAfterTest(room);
  const numbers = { [detail.id]: 1, [detail.count]: boxes, [detail.coins]: 5, [detail.opensAt]: opensAt };
  // Takes the gateway's usual detail answer and adds the boxes to it, so the room still gets its
  // other fields.
  const told = (await gateway.request({ kind: 'signed', path: wire.detailPath }, (data) => data)) as object;
  gateway.answer(wire.detailPath, { ...told, [detail.boxes]: { ...numbers, [detail.title]: '福袋' } });
  const { plain, tasks, games, finds } = RoomMode;
  const codes = [plain, tasks, RoomMode.boxes, games, finds].map(({ code }) => ({ [listed.mode]: code }));
  // Besides the three modes that can be shown, the answer has two that must be left out and a code
  // of 77.
  gateway.answer(wire.modesPath, [...codes, { [listed.mode]: 77 }]);
  const activities = releaseAfterTest(new RoomActivities(room, Date.now));
  const selected: number[] = [];
  // Listens before the room starts, so an early selection would be caught as well.
  activities.selection.listen((at) => selected.push(at));
  room.start();
  await vi.advanceTimersByTimeAsync(0);
  const happen = (kind: RoomEventKind, payload: object) =>
    receive({ events: [{ kind, payload: { ...payload } }] });
  return { activities, selected, happen };
}

test.each([
  [1, 'tasks boxes finds'],
  [0, 'tasks finds'],
])('with %i boxes the room shows %s', async (boxes, expected) => {
  const { activities } = await enter({ boxes });
  expect(activities.modes.value.map(({ name }) => name).join(' ')).toBe(expected);
});

test("without an answer there are no activities, however late the room's details come", async () => {
  const { room, gateway } = new TestRoom();
  releaseAfterTest(room);
  // The mode request fails while the details are held back and never let through, so the failure
  // must be handled without waiting for them.
  gateway.answer(wire.modesPath, unreachable()).hold(wire.detailPath);
  const activities = releaseAfterTest(new RoomActivities(room, Date.now));
  room.start();
  await vi.advanceTimersByTimeAsync(1000);
  expect(activities.modes.value).toEqual([]);
});

test('selects the tasks once each time they begin', async () => {
  const { selected, happen } = await enter();
  const progress = (running: boolean) => ({ [event.running]: running, [event.value]: 3 });
  // The first true selects index 0, the second changes nothing, false ends the run, and the last
  // true selects index 0 again.
  for (const running of [true, true, false, true]) happen('taskProgress', progress(running));
  expect(selected).toEqual([0, 0]);
});

test("counts down to the boxes by the server's clock", async () => {
  // 10 500 milliseconds show as 11, as seconds are rounded up. After 9600 more, 900 are left and
  // show as 1; another 1000 pass the end and give null.
  const { activities, selected, happen } = await enter({ opensAt: 1_010_500 });
  const seen = [activities.secondsLeft.value];
  await vi.advanceTimersByTimeAsync(9600);
  seen.push(activities.secondsLeft.value);
  await vi.advanceTimersByTimeAsync(1000);
  seen.push(activities.secondsLeft.value);
  expect(seen).toEqual([11, 1, null]);
  // An end in the past starts no countdown.
  happen('countdown', { [event.endsAt]: Date.now() - 500 });
  expect(activities.secondsLeft.value).toBeNull();
  happen('countdown', { [event.endsAt]: Date.now() + 2000 });
  // Only the last countdown selects the boxes, at index 1 after the tasks. The one found on
  // entering began before the modes were loaded and selected nothing.
  expect([activities.secondsLeft.value, selected]).toEqual([2, [1]]);
});
