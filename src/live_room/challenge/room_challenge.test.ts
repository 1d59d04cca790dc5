import { beforeEach, expect, test, vi } from 'vitest';
import { delay } from '#core/delay.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { profileWire as profile } from '#data/people/wire.ts';
import type { ContestEventKind } from '#data/rooms/room_events.ts';
import { roomChallengeWire as told } from '#data/rooms/wire.ts';
import { refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { RoomPanelModel } from '../page/room_panel_model.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import { roomRequests as wire } from '../wire.ts';
import { RoomChallenge } from './room_challenge.ts';

const NOW = 1_000_000;
beforeEach(() => void vi.useFakeTimers({ now: NOW }));

const progress = (left: number, strength = 5) => ({ [told.left]: left, [told.strength]: strength });
const start = (more: object = {}) => ({
  [told.id]: 1,
  [told.kind]: 4,
  [told.level]: 2,
  [told.opponentId]: 7,
  [told.startedAt]: NOW,
  [told.total]: 300,
  [told.interval]: 3,
  ...progress(5),
  ...more,
});

async function enter(running: object = {}) {
  const test = new TestRoom();
  test.gateway.answer(wire.contestPath, running);
  const media = releaseAfterTest(new RoomMediaController(new ValueHolder(null)));
  const challenge = new RoomChallenge(test.room, new RoomPanelModel(), media, Date.now);
  releaseAfterTest(test.room);
  releaseAfterTest(challenge);
  test.room.start();
  await vi.advanceTimersByTimeAsync(0);
  const receive = (...events: [ContestEventKind, object][]) =>
    test.receive({ contestEvents: events.map(([kind, payload]) => ({ kind, payload: { ...payload } })) });
  const shown = () => [challenge.ticker.value?.progress.value.left, media.place.value.right];
  return { challenge, receive, shown, gateway: test.gateway };
}

test.each([
  ['it counts from its start', { [told.startedAt]: NOW - 30_000 }, [270, 267, 264]],
  ['halves are rounded up', { [told.total]: 50 }, [50, 50, 49, 49, 48, 48]],
  ['a clock that is behind shows more than the total', { [told.startedAt]: NOW + 10_000 }, [312, 309]],
  ['a finished one stays at zero', { [told.startedAt]: NOW - 900_000 }, [0, 0]],
])('the time falls by a hundredth at each step: %s', async (_, more, amounts) => {
  const { challenge, receive } = await enter();
  receive(['splitStarted', start(more)]);
  const seen = [];
  while (seen.length < amounts.length) {
    seen.push(challenge.ticker.value?.remaining.value);
    await vi.advanceTimersByTimeAsync(3000);
  }
  expect(seen).toEqual(amounts);
});

test('the remaining time follows the clock, also after a sleep and when the clock was wrong', async () => {
  const { challenge, receive } = await enter();
  receive(['splitStarted', start()]);
  const seen = [];
  for (const minutes of [2, 15, 2]) {
    vi.setSystemTime(NOW + minutes * 60_000); // without any tick
    await vi.advanceTimersByTimeAsync(3000);
    seen.push(challenge.ticker.value?.remaining.value);
  }
  expect(seen).toEqual([177, 0, 177]);
});

test('leaving the room during a challenge restores the full picture', async () => {
  const { challenge, receive, shown } = await enter();
  receive(['splitStarted', start()]);
  expect(shown()).toEqual([5, '50%']);
  challenge.release();
  expect(shown().at(-1)).toBe(0);
});

test.each([
  ['began before the first update', {}],
  ['was refused to the visitor at first', refusal(503, 'busy')],
])('a challenge that %s is loaded at the next hit', async (_, answer) => {
  const { receive, shown, gateway } = await enter(answer);
  gateway.answer(wire.contestPath, { [told.challenge]: start(progress(2)) });
  receive(['splitUpdated', progress(3)]);
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toEqual([2, '50%']);
});

test.each([
  ['begins', {}, { [told.challenge]: start(progress(2)) }, [2, '50%']],
  ['ends', { [told.challenge]: start() }, {}, [undefined, 0]],
])('on a slow line, a challenge that %s before the first update', async (_, before, now, expected) => {
  const { receive, shown, gateway } = await enter(before);
  await vi.advanceTimersByTimeAsync(3000);
  gateway.answer(wire.contestPath, now);
  receive();
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toEqual(expected);
});

test('on a slow line, a challenge that begins after the request, whose answer comes after the first update', async () => {
  const answer = Promise.withResolvers<object>();
  const { receive, shown, gateway } = await enter(() => answer.promise);
  await vi.advanceTimersByTimeAsync(3000);
  gateway.answer(wire.contestPath, { [told.challenge]: start(progress(2)) });
  receive();
  answer.resolve({});
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toEqual([2, '50%']);
});

test.each([told.helpers, told.givers])('the best givers of a challenge, sent as "%s"', async (key) => {
  const { challenge, receive } = await enter();
  receive(
    ['splitStarted', start()],
    ['splitUpdated', { ...progress(3), [key]: [{ [profile.userId]: '8' }] }],
  );
  expect(challenge.ticker.value?.progress.value.helpers).toMatchObject([{ id: '8' }]);
});

test('gifts weaken the opponent until the result comes', async () => {
  const { challenge, receive, shown } = await enter();
  receive(['splitUpdated', progress(1)], ['splitEnded', {}]);
  expect(shown()).toEqual([undefined, 0]);
  receive(['splitStarted', start()], ['splitUpdated', progress(3)]);
  expect(shown()).toEqual([3, '50%']);
  expect(challenge.ticker.value?.hit.value).toEqual({ taken: 2, number: 1 });
  receive(['splitUpdated', { [told.left]: 'few' }], ['splitUpdated', progress(-4, 0)]);
  expect(challenge.ticker.value?.progress.value).toMatchObject({ left: 0, strength: 1 });
  receive(['splitResult', { [told.result]: 1 }]);
  expect(shown()).toEqual([undefined, 0]);
  expect(challenge.result.value?.name).toBe('won');
  receive(['splitResult', { [told.result]: 7 }]);
  expect(challenge.result.value?.name).toBe('unknown');
  receive(['splitStarted', start({ [told.interval]: 0 })]);
  expect(shown()).toEqual([undefined, 0]);
});

test("a later visitor sees the opponent's current strength", async () => {
  const { shown } = await enter({ [told.challenge]: start(progress(2)) });
  expect(shown()).toEqual([2, '50%']);
});

test("a challenge that ended before the gateway's answer arrives does not start again", async () => {
  const { receive, shown } = await enter(() => delay(1000).then(() => ({ [told.challenge]: start() })));
  receive(['splitResult', { [told.result]: 1 }]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toEqual([undefined, 0]);
});

test('a challenge whose end was not announced is over once the gateway no longer names it', async () => {
  const { shown, gateway } = await enter({ [told.challenge]: start() });
  await vi.advanceTimersByTimeAsync(600_000);
  expect(shown()).toEqual([5, '50%']);
  gateway.answer(wire.contestPath, {});
  await vi.advanceTimersByTimeAsync(10_000);
  expect(shown()).toEqual([undefined, 0]);
});
