/*
 * Checks the path of a banner in three stages: reading a message, splitting its template into
 * parts, and queueing it for display. The first two are tables of inputs and expected results. The
 * queue tests send messages through fake pushes and move a fake clock, so they cover the reader as
 * well as the timing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '#core/json.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import { pushKinds } from '#realtime/pushed_messages.ts';
import { FakePushes } from '#testing/fake_pushes.ts';
import { parseBannerTemplate } from './banner_text.ts';
import { BannerFrame, readRoomBanner } from './room_banner.ts';
import { LEAVING_MS, RoomBannerQueue, SHOWN_MS } from './room_banner_queue.ts';
import { roomBannerWire as wire } from './wire.ts';

const simple = { [wire.roomId]: '7', [wire.template]: '你好' };
/**
 * Holds what a message of type 10 must contain. Without a type it can also be read unnested, as
 * the template tests do.
 */
const gift = {
  ...simple,
  [wire.giverName]: '阿灯',
  [wire.hostName]: '小舟',
  [wire.giftId]: 3,
  [wire.giftName]: '灯笼',
  [wire.giftCount]: 10,
};
/**
 * Its name differs from the one in the message, which shows that the catalogue's name wins.
 */
const lantern = { id: 3, name: '红灯笼', pictureUrl: 'lantern.webp' } as ContentItem;

// The partly nested message has its text in `data` and its room outside, where the number 7 is
// read as the text `7`. With an empty `data`, the outer message supplies everything.
test.each<[string, JsonMap, object]>([
  ['without nesting', simple, { roomId: '7', template: '你好', frame: BannerFrame.plaque, level: 0 }],
  ['nested in `data`', { [wire.type]: 10, [wire.data]: gift }, { giftId: 3, giverName: '阿灯' }],
  [
    'partly nested',
    { [wire.type]: 6, [wire.roomId]: 7, [wire.data]: { [wire.template]: 'x' } },
    { roomId: '7' },
  ],
  ['with an empty `data`', { ...simple, [wire.type]: 7, [wire.data]: {} }, { template: '你好' }],
  ['hidden from some people', { ...simple, [wire.skipUserIds]: ' 1, ,2' }, { skipUserIds: ['1', '2'] }],
  ['an unknown frame', { ...simple, [wire.frame]: 9 }, { frame: BannerFrame.plaque }],
])('reads a banner: %s', (_, message, expected) => {
  expect(readRoomBanner(message)).toMatchObject(expected);
});

// The blank text counts as missing because values are trimmed before the check. The last message
// has a room and a text, but type 10 also needs names, a gift and a count.
test.each<[string, JsonMap]>([
  ['of another type', { ...simple, [wire.type]: 3 }],
  ['without a room', { [wire.template]: 'x' }],
  ['without a text', { ...simple, [wire.template]: ' ' }],
  ['of a gift, without the gift', { [wire.type]: 10, [wire.data]: simple }],
])('refuses a banner %s', (_, message) => {
  expect(() => readRoomBanner(message)).toThrow();
});

test.each([
  ['送出 10 份', undefined, ['plain:送出 ', 'number:10', 'plain: 份']],
  [
    '{giverName}送{hostName}{g:giftName}',
    lantern,
    ['name:阿灯', 'plain:送', 'name:小舟', 'thing:红灯笼', 'picture:lantern.webp'],
  ],
  ['{g:giftName}×{giftCount}', undefined, ['thing:灯笼', 'plain:×', 'count:10']],
  ['{unknown}', undefined, []],
])('writes %s', (template, known, expected) => {
  const parts = parseBannerTemplate(readRoomBanner({ ...gift, [wire.template]: template }), known);
  expect(parts.map((part) => `${part.kind}:${part.kind === 'picture' ? part.url : part.text}`)).toEqual(
    expected,
  );
});

let pushes: FakePushes;
let queue: RoomBannerQueue;
beforeEach(() => {
  vi.useFakeTimers();
  pushes = new FakePushes();
  queue = new RoomBannerQueue(pushes, 'me');
});
// The queue is released while the fake clock is still in place, before real timers return.
afterEach(() => {
  queue.release();
  vi.useRealTimers();
});

const push = (template: string, more: object = {}) =>
  pushes.push({ kind: pushKinds.notice, ...simple, [wire.template]: template, ...more });
/**
 * Sums up the state as one string, such as `one leaves`, or null when nothing is shown.
 */
const shown = () => {
  const now = queue.shown.peek();
  return now && `${now.banner.template}${now.leaving ? ' leaves' : ''}`;
};

test('banners are shown one at a time, in order', () => {
  for (const text of ['one', 'two']) push(text);
  push('not for me', { [wire.skipUserIds]: 'me' });
  const seen = [shown()];
  // `one` leaves at 5000 ms, `two` follows at 5500 and leaves at 10500, and nothing is left at
  // 11000. The banner that skips `me` never enters the queue.
  for (const ms of [SHOWN_MS, LEAVING_MS, SHOWN_MS, LEAVING_MS]) {
    vi.advanceTimersByTime(ms);
    seen.push(shown());
  }
  expect(seen).toEqual(['one', 'one leaves', 'two', 'two leaves', null]);
});

test('dismissing a banner shows the next one sooner', () => {
  for (const text of ['one', 'two']) push(text);
  const first = queue.shown.peek()!.banner;
  queue.dismiss(first);
  // The second call finds the banner already leaving and does nothing.
  queue.dismiss(first);
  vi.advanceTimersByTime(LEAVING_MS);
  expect(shown()).toBe('two');
  // The display time of `two` counts from its own appearance, so it still stands one millisecond
  // before the 5000 are over.
  vi.advanceTimersByTime(SHOWN_MS - 1);
  expect(shown()).toBe('two');
});

test('of the banners that were held, the last one comes later', () => {
  push('one');
  // Holding also sends away the banner on display, so `one` is gone after the leaving time.
  const go = queue.hold();
  vi.advanceTimersByTime(LEAVING_MS);
  // During a hold only the newest banner is kept: `three` replaces `two`.
  for (const text of ['two', 'three']) push(text);
  expect(shown()).toBeNull();
  go();
  expect(shown()).toBe('three');
  vi.advanceTimersByTime(SHOWN_MS + LEAVING_MS);
  expect(shown()).toBeNull();
});

test('of many banners only the latest wait', () => {
  // Of 21 banners, `0` is shown at once and the other 20 wait. Only ten may wait, so `1` to `10`
  // are dropped and `11` comes next.
  for (let count = 0; count <= 20; count++) push(`${count}`);
  expect(shown()).toBe('0');
  vi.advanceTimersByTime(SHOWN_MS + LEAVING_MS);
  expect(shown()).toBe('11');
});
