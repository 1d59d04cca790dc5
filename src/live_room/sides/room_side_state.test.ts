import { expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { roomBannerWire as bannerWire } from '../banners/wire.ts';
import { roomRequests as wire } from '../wire.ts';
import { RoomSideState } from './room_side_state.ts';

async function enter(offer: object) {
  vi.useFakeTimers();
  const test = new TestRoom();
  test.gateway.answer(wire.offerPath, offer);
  const unreadTotal = new ValueHolder(0);
  const banners = { add: vi.fn() };
  const side = new RoomSideState(test.room, { unreadTotal }, banners);
  releaseAfterTest(test.room);
  releaseAfterTest(side);
  test.room.start();
  await vi.advanceTimersByTimeAsync(0);
  return { test, side, unreadTotal, banners };
}

test('counts down to the free gift', async () => {
  const { side } = await enter({ [wire.offered]: true, [wire.seconds]: 3 });
  const seen = [];
  for (let second = 0; second < 5; second++) {
    seen.push([side.remainingSeconds.value, side.progress.value?.toFixed(2)]);
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(seen).toEqual([
    [3, '0.00'],
    [2, '0.33'],
    [1, '0.67'],
    [0, '1.00'],
    [0, '1.00'],
  ]);
  side.restartCountdown();
  expect(side.progress.value).toBe(0);
  side.endCountdown();
  expect([side.remainingSeconds.value, side.progress.value]).toEqual([0, 1]);
});

test('without an offer there is no countdown', async () => {
  const { side } = await enter({ [wire.offered]: false, [wire.seconds]: 3 });
  await vi.advanceTimersByTimeAsync(2000);
  expect([side.remainingSeconds.value, side.progress.value]).toEqual([300, null]);
});

test('counts unread messages, and passes banners on', async () => {
  const { test, side, unreadTotal, banners } = await enter({});
  expect(side.unreadCount.value).toBe(0);
  unreadTotal.value = 2;
  expect(side.unreadCount.value).toBe(2);
  const banner = (text: string) =>
    ({ kind: 'banner', payload: { [bannerWire.roomId]: '2', [bannerWire.template]: text } }) as const;
  test.receive({ events: [banner('昨晚的灯会')], late: true });
  test.receive({ events: [banner(''), banner('灯会'), { ...banner('公告'), kind: 'notice' }] });
  side.release();
  test.receive({ events: [banner('灯谜')] });
  expect(banners.add.mock.calls).toMatchObject([[{ roomId: '2', template: '灯会' }]]);
});
