/*
 * Checks how a door moves between opening, priced, open and closed as its service answers, refuses
 * or fails. Each test builds a `RoomDoor` on fake room calls, loads it and compares its state with
 * the answers given. Several change the answer of a mock halfway, which stands for a change on the
 * service between two requests.
 */
import { expect, test, vi } from 'vitest';
import { PriceChangedError } from '#account/coins/price_changed.ts';
import { Emitter } from '#core/emitter.ts';
import type { PlaybackRecord } from '#data/posts/playback_record.ts';
import { GatewayError } from '#net/gateway.ts';
import { lostAnswer, refusal } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { newWallet } from '#testing/wallet.ts';
import { RoomDoor } from './room_door.ts';

const host = { id: 'host' };
/** The lists of rooms, with this answer for the room. */
function rooms(answer: () => Promise<PlaybackRecord>, payEntry = async () => {}) {
  // One function answers both the cached and the fresh request, so a mock's call count covers the
  // two together.
  return { fetchCachedRecord: answer, refreshRecord: answer, payEntry };
}
/**
 * Holds just a few fields, hence the cast. A null price makes the room open.
 */
const record = (entryPrice: number | null) => ({ id: 'a', entryPrice, owner: host }) as PlaybackRecord;

const newDoor = (of: ReturnType<typeof rooms>, restored?: Emitter) =>
  releaseAfterTest(new RoomDoor(of, 'a', newWallet(), new RecordedTelemetry(), restored));

test('a paid room opens after the payment, even when its record cannot be reloaded', async () => {
  const fetchCachedRecord = vi.fn(async () => record(30));
  const payEntry = vi.fn(async () => {});
  const telemetry = new RecordedTelemetry();
  const door = releaseAfterTest(
    new RoomDoor(rooms(fetchCachedRecord, payEntry), 'a', newWallet(), telemetry),
  );
  expect(door.state.value).toEqual({ kind: 'opening' });
  await door.load();
  expect(door.state.value).toEqual({ kind: 'priced', price: 30, host });

  payEntry.mockRejectedValueOnce(new GatewayError('refused', 'too few coins', 16002));
  // The payment throws before `pay` sets a new state, so the door keeps its price.
  await expect(door.pay(30)).rejects.toThrow('too few coins');
  expect(door.state.value.kind).toBe('priced');

  // The failure is queued during the payment, after the price check has had its answer, and so
  // hits the reload that `pay` starts once the door is open. That reload finds the state no longer
  // `opening` and leaves it alone, with the host taken over from the priced state.
  payEntry.mockImplementationOnce(async () => {
    fetchCachedRecord.mockRejectedValueOnce(new GatewayError('unreachable', 'offline'));
  });
  await door.pay(30);
  expect(door.state.value).toEqual({ kind: 'open', host });
});

test('a price that has changed is shown, not taken; who leaves before the price is known pays nothing', async () => {
  const fetchCachedRecord = vi.fn(async () => record(30));
  const payEntry = vi.fn(async () => {});
  const door = newDoor(rooms(fetchCachedRecord, payEntry));
  await door.load();
  fetchCachedRecord.mockResolvedValue(record(300));
  // The check before the payment stores the new record in the state and then fails, as 30 was
  // shown and 300 is asked.
  await expect(door.pay(30)).rejects.toThrow(PriceChangedError);
  expect(door.state.value).toEqual({ kind: 'priced', price: 300, host });
  const paid = door.pay(300);
  // Nothing has been awaited since `pay` began, so the fresh price is still to come when the door
  // is released.
  door.release();
  await expect(paid).rejects.toThrow();
  expect(payEntry).not.toHaveBeenCalled();
});

test('a paid room that has ended closes when somebody wants to pay', async () => {
  const answer = vi.fn(async () => record(30));
  const payEntry = vi.fn(async () => {});
  const door = newDoor(rooms(answer, payEntry));
  await door.load();
  answer.mockRejectedValue(refusal(404, 'the room has ended'));
  // A refused price check closes the door with the message and throws on, so the payment is not
  // reached.
  await expect(door.pay(30)).rejects.toThrow('the room has ended');
  expect(door.state.value).toEqual({ kind: 'closed', message: 'the room has ended' });
  expect(payEntry).not.toHaveBeenCalled();
});

test('a room that was paid elsewhere opens at the next look', async () => {
  const answer = vi.fn(async () => record(30));
  const door = newDoor(rooms(answer));
  await door.load();
  answer.mockResolvedValue(record(null));
  await door.refreshIfStale();
  expect(door.state.value.kind).toBe('open');
  await door.refreshIfStale();
  // One request by `load` and one by the first look; the second look finds no price and asks
  // nothing.
  expect(answer).toHaveBeenCalledTimes(2);
});

test('a room opens when the payment succeeded but its answer was lost', async () => {
  const fetchCachedRecord = vi.fn(async () => record(30));
  const payEntry = () => Promise.reject(lostAnswer());
  const door = newDoor(rooms(fetchCachedRecord, payEntry));
  await door.load();
  await expect(door.pay(30)).rejects.toThrow();
  expect(door.state.value.kind).toBe('priced');
  fetchCachedRecord.mockResolvedValue(record(null));
  // `payEntry` would still fail here. The null price makes the check report `paid`, which lets
  // `pay` succeed without a second payment.
  await door.pay(30);
  expect(door.state.value.kind).toBe('open');
});

test('a room whose service cannot be reached is open until it names a price', async () => {
  const fetchCachedRecord = vi.fn(async () => record(30));
  fetchCachedRecord.mockRejectedValueOnce(new GatewayError('unreachable', 'offline'));
  const restored = new Emitter();
  const door = newDoor(rooms(fetchCachedRecord), restored);
  // Not awaited yet, because `load` ends after the retry that the emitter sets off.
  const loaded = door.load();
  expect(door.state.value.kind).toBe('opening');
  // A listener on the emitter shows that the first request has failed and the retry is waiting.
  await expect.poll(() => restored.listened).toBe(true);
  expect(door.state.value.kind).toBe('open');
  restored.emit();
  await loaded;
  expect(door.state.value.kind).toBe('priced');
});

test('a room whose record cannot be read is open, and not asked for again', async () => {
  const fetchCachedRecord = vi.fn(() => Promise.reject(new GatewayError('unreadable', 'no id')));
  const door = newDoor(rooms(fetchCachedRecord));
  await door.load();
  // An unreadable answer counts as lasting, so `load` gives up after one request and the door
  // keeps the open state it got on the failure.
  expect([door.state.value.kind, fetchCachedRecord.mock.calls.length]).toEqual(['open', 1]);
});

test('a room that the service refuses is closed', async () => {
  const door = newDoor(rooms(() => Promise.reject(refusal(404, 'the room has ended'))));
  // A refusal becomes a state and not an error, so `load` resolves.
  await door.load();
  expect(door.state.value).toEqual({ kind: 'closed', message: 'the room has ended' });
});
