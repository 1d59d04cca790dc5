/*
 * Checks how colours are parsed, which payloads give no notice, and in which order the queue shows
 * what a test room receives. The payloads are built from the same wire keys that the reader uses,
 * so the tests hold whatever those keys are.
 */
import { expect, test } from 'vitest';
import type { JsonMap } from '#core/json.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { roomNoticeWire as wire } from '../wire.ts';
import { parseNoticeColour, RoomNoticeQueue, readRoomNotice } from './room_notice_queue.ts';

test.each([
  ['#abc', '#abc'],
  ['a1b2c3', '#a1b2c3'],
  ['#80a1b2c3', '#a1b2c380'], // CSS has the opacity at the end
  ['', null],
])('the colour %o', (text, color) => {
  expect(parseNoticeColour(text)).toBe(color);
});

/**
 * The text is the kind's own number, so the text on screen tells which notice it is.
 */
const segments = (kind: number, color = '#fff') => ({
  [wire.kind]: kind,
  [wire.segments]: [{ [wire.text]: `${kind}`, [wire.color]: color }],
});

// Each fails differently: kind 30 has no reader, `red` makes the colour parser throw, and kind 1
// lacks the names that its reader requires.
test.each([
  ['a kind that is shown elsewhere', segments(30)],
  ['an invalid colour', segments(2, 'red')],
  ['no texts', { [wire.kind]: 1 }],
])('an invalid notice: %s', (_, payload) => {
  expect(readRoomNotice(payload)).toBeNull();
});

test('notices are shown one at a time, in order', async () => {
  const { room, receive } = new TestRoom();
  releaseAfterTest(room);
  const queue = releaseAfterTest(new RoomNoticeQueue(room));
  room.start();
  // Lets promise callbacks already queued run before the first update arrives.
  await new Promise((resolve) => setTimeout(resolve));
  const notice = (payload: JsonMap) => ({ kind: 'notice' as const, payload });
  const shown = () => queue.current.value?.[0]?.text;

  // Kind 4 has no reader and is dropped. 2 is shown at once, since nothing else is, while 109
  // waits, with 3 from the next update behind it.
  receive({ events: [notice(segments(2)), notice(segments(4)), notice(segments(109))] });
  receive({ events: [notice(segments(3))] });
  const seen = [shown()];
  for (let left = 3; left > 0; left--) {
    queue.advance();
    seen.push(shown());
  }
  expect(seen).toEqual(['2', '109', '3', undefined]);
  // With the queue empty, a new notice appears without a call of `advance`.
  receive({ events: [notice(segments(2))] });
  expect(shown()).toBe('2');

  // Of many notices only the latest wait.
  receive({ events: [3, 109].flatMap((kind) => Array.from({ length: 10 }, () => notice(segments(kind)))) });
  // Twenty notices arrived while 2 was shown: ten of kind 3, then ten of 109. The limit of ten
  // leaves just the latter, so no 3 comes next.
  queue.advance();
  expect(shown()).toBe('109');
});
