/*
 * Checks when the host's menu is offered, how often a wish may be sent, and how a floating window
 * is kept in its bounds. The menu tests share one helper, which starts a room with a prepared menu
 * answer and hands back the lists that collect sent texts and telemetry. Time is fake, so the
 * reloads and the pause between wishes pass only as far as a test advances the clock.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { hostMenuWire as told, roomRequests as wire } from '../wire.ts';
import { clampOverlayPosition } from './floating_place.ts';
import { HostMenu } from './host_menu.ts';

beforeEach(() => void vi.useFakeTimers());

const song = { [told.id]: 3, [told.name]: '唱首歌', [told.kind]: 2 };

/**
 * Enters a room and lets the first menu load finish before it returns. A text put into the muted
 * set makes the chat reject it, which stands for a lost connection.
 */
async function enter(answer: object | Error = { [told.entries]: [song] }) {
  const test = new TestRoom();
  test.gateway.answer(wire.menuPath, answer);
  const said: string[] = [];
  const muted = new Set<string>();
  const reported: unknown[] = [];
  const menu = new HostMenu(
    test.room,
    {
      sendRoomChatText: async (text) => {
        if (muted.has(text)) throw new Error('no connection');
        said.push(text);
      },
    },
    { reportEventIfEnabled: (...[, fields]: unknown[]) => void reported.push(fields) },
  );
  releaseAfterTest(test.room);
  releaseAfterTest(menu);
  test.room.start();
  await vi.advanceTimersByTimeAsync(0);
  return { menu, said, muted, reported, receive: test.receive, gateway: test.gateway };
}

test('the menu shows while the host is on air and offers one; a failed load keeps the last one', async () => {
  const { menu, receive, gateway } = await enter();
  expect(menu.visible.value).toBe(false);
  receive({ onAir: true });
  expect(menu.visible.value).toBe(true);
  gateway.answer(wire.menuPath, new Error('no network'));
  // One reload falls due and fails. The entries from the first load must still be there.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(menu.page.value.entries).toMatchObject([{ id: 3, name: '唱首歌', kind: { name: 'gift' } }]);
  // An answer without entries is a valid, empty menu. Unlike a failure it replaces the last one,
  // and so hides the menu although the host is on air.
  gateway.answer(wire.menuPath, {});
  await vi.advanceTimersByTimeAsync(60_000);
  expect(menu.visible.value).toBe(false);
  receive({ onAir: false });
  await vi.advanceTimersByTimeAsync(120_000);
  // The load on entering and two reloads make three. The two further minutes add none, because the
  // reloading stops once the room has ended.
  expect(gateway.callsOf(wire.menuPath)).toHaveLength(3);
});

test('a wish is sent once; each further try within half a minute restarts the wait', async () => {
  const { menu, said, reported } = await enter();
  const [entry] = menu.page.value.entries;
  // The waits add up from try to try. The first is sent. The second comes 20 s later and is
  // refused, the third 25 s after that and is refused too, although 45 s have passed since the
  // wish that was sent. The last comes a full 30 s after the third and goes out.
  for (const wait of [0, 20_000, 25_000, 30_000]) {
    await vi.advanceTimersByTimeAsync(wait);
    await menu.ask(entry!, wait === 0 ? '玫瑰' : undefined);
  }
  expect(said).toEqual(['想用玫瑰点“唱首歌”', '主播，唱首歌吧']);
  expect(reported).toEqual([true, false, false, true].map((sent) => ({ entry: '唱首歌', sent })));
});

test('a wish that failed can be sent again at once', async () => {
  const { menu, said, muted, reported } = await enter();
  const [entry] = menu.page.value.entries;
  const wish = '主播，唱首歌吧';
  muted.add(wish);
  await expect(menu.ask(entry!)).rejects.toThrow('no connection');
  muted.clear();
  // The failed try has put the time of the last one back, so the first call here is sent. That one
  // counts, and the second call is refused.
  expect([await menu.ask(entry!), await menu.ask(entry!)]).toEqual([true, false]);
  expect(said).toEqual([wish]);
  expect(reported).toEqual([false, true, false].map((sent) => ({ entry: '唱首歌', sent })));
});

/**
 * The right lower corner leaves 400 - 80 = 320 and 800 - 52 = 748 for the window's left upper
 * point. For the large window the same sums give -100 and -100, below the bounds' own start, so it
 * goes to 0 and 100.
 */
const bounds = { left: 0, top: 100, right: 400, bottom: 800 };
test.each([
  ['beyond the right lower corner', { x: 390, y: 790 }, { width: 80, height: 52 }, { x: 320, y: 748 }],
  ['beyond the left upper corner', { x: -10, y: 50 }, { width: 80, height: 52 }, { x: 0, y: 100 }],
  ['larger than its bounds', { x: 30, y: 300 }, { width: 500, height: 900 }, { x: 0, y: 100 }],
])('a window stays within its bounds: %s', (_, place, size, kept) => {
  expect(clampOverlayPosition(place, bounds, size)).toEqual(kept);
});
