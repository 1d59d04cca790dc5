/*
 * Checks how HostCallOffer merges two sources, the gateway's answer and the events of the room,
 * into one offer and one notice. Each test enters a TestRoom with a prepared answer, feeds updates
 * through it and reads the result with look. Fake timers make the retries and delays run without
 * real waiting.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { roomDetailWire as detail, roomEventPayloadWire as event } from '#data/rooms/wire.ts';
import { unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { roomRequests as wire } from '../wire.ts';
import { HostCallOffer } from './host_call_offer.ts';
import { texts } from './texts.ts';

beforeEach(() => void vi.useFakeTimers());

const offer = { [detail.calleeId]: 7, [detail.price]: 10 };
const ON = 2;
const OFF = 1;

/**
 * The holder is created before the room starts, so its listeners are there for the first update.
 * Advancing by 0 ms lets the prepared answer settle before the test goes on. The default empty
 * answer stands for a host without an offer.
 */
async function enter(answer: object | Error = {}) {
  const { room, gateway, receive } = new TestRoom();
  releaseAfterTest(room);
  gateway.answer(wire.callOfferPath, answer);
  const calls = releaseAfterTest(new HostCallOffer(room));
  room.start();
  await vi.advanceTimersByTimeAsync(0);
  const change = (state: number, price = 20) => {
    const payload = { [event.calleeId]: 7, [event.price]: price, [event.state]: state };
    receive({ events: [{ kind: 'callOffer', payload }] });
  };
  /** Returns the offer and the notice, and marks the notice as read. */
  const look = () => {
    const notice = calls.notice.value;
    if (notice) calls.noticeRead(notice);
    return [calls.offer.value?.price ?? null, notice?.text ?? null];
  };
  return { calls, gateway, receive, change, look };
}

test('announces an offer once, whether it comes now or was there before; a new price replaces the old one', async () => {
  const { change, look } = await enter({ [detail.callOffer]: offer });
  const seen = [look()];
  // The second OFF shows that ending twice changes nothing. The ON at 40 is announced again
  // because no offer was left before it, while 30 merely replaced 10.
  for (const [state, price] of [[ON, 30], [OFF], [OFF], [ON, 40]] as const) {
    change(state, price);
    seen.push(look());
  }
  expect(seen).toEqual([
    [10, texts.offered],
    [30, null],
    [null, null],
    [null, null],
    [40, texts.offered],
  ]);
});

test('the offer ends with the room', async () => {
  const { receive, look } = await enter({ [detail.callOffer]: offer });
  // The notice has not been read yet, so this also shows that the end of the room withdraws it.
  receive({ onAir: false });
  expect(look()).toEqual([null, null]);
});

test("news from the room wins over the gateway's answer, which is retried until it comes", async () => {
  const { gateway, change, look } = await enter(unreachable());
  change(ON);
  change(OFF);
  gateway.answer(wire.callOfferPath, { [detail.callOffer]: offer });
  await vi.advanceTimersByTimeAsync(5000);
  // One call failed and one retry succeeded; after that no further call follows within the five
  // seconds.
  expect(gateway.callsOf(wire.callOfferPath)).toHaveLength(2);
  expect(look()).toEqual([null, null]); // an offer that is over is not announced
});

test('on a slow line, an offer that begins before the first update', async () => {
  const { gateway, receive, look } = await enter();
  await vi.advanceTimersByTimeAsync(3000);
  gateway.answer(wire.callOfferPath, { [detail.callOffer]: offer });
  // This update carries no events, yet it must bring in the offer that the first, empty answer did
  // not have.
  receive({});
  await vi.advanceTimersByTimeAsync(0);
  expect(look()).toEqual([10, texts.offered]);
});
