import { expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import type { PlaybackRecord } from '#data/playback_record.ts';
import { GatewayError } from '#net/gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { RoomDoor } from './room_door.ts';

const host = { id: 'host' };
const record = (entryPrice: number | null) => ({ id: 'a', entryPrice, owner: host }) as PlaybackRecord;

test('a room that costs something opens once it is paid for, also when it cannot be asked for again', async () => {
  const fetchCachedRecord = vi.fn(async () => record(30));
  const payEntry = vi.fn(async () => {});
  const telemetry = new RecordedTelemetry();
  const door = releaseAfterTest(new RoomDoor({ fetchCachedRecord, payEntry }, 'a', telemetry));
  expect(door.door.value).toEqual({ kind: 'open' });
  await door.look();
  expect(door.door.value).toEqual({ kind: 'priced', price: 30, host });

  payEntry.mockRejectedValueOnce(new Error('too few coins'));
  await expect(door.pay(30)).rejects.toThrow('too few coins');
  expect(door.door.value.kind).toBe('priced');

  fetchCachedRecord.mockRejectedValueOnce(new GatewayError('unreachable', 'offline'));
  await door.pay(30);
  expect(door.door.value).toEqual({ kind: 'open' });
});

test('a room whose price was taken opens, though the answer to the payment was lost', async () => {
  const fetchCachedRecord = vi.fn(async () => record(30));
  const payEntry = () => Promise.reject(new GatewayError('unreachable', 'no answer'));
  const door = releaseAfterTest(new RoomDoor({ fetchCachedRecord, payEntry }, 'a', new RecordedTelemetry()));
  await door.look();
  await expect(door.pay(30)).rejects.toThrow('no answer');
  expect(door.door.value.kind).toBe('priced');
  fetchCachedRecord.mockResolvedValue(record(null));
  await door.pay(30);
  expect(door.door.value.kind).toBe('open');
});

test('a room that could not be asked for is open, until the service names its price', async () => {
  const fetchCachedRecord = vi.fn(async () => record(30));
  fetchCachedRecord.mockRejectedValueOnce(new GatewayError('unreachable', 'offline'));
  const restored = new Emitter();
  const rooms = { fetchCachedRecord, payEntry: async () => {} };
  const door = releaseAfterTest(new RoomDoor(rooms, 'a', new RecordedTelemetry(), restored));
  const looked = door.look();
  await expect.poll(() => restored.listened).toBe(true);
  expect(door.door.value.kind).toBe('open');
  restored.emit();
  await looked;
  expect(door.door.value.kind).toBe('priced');
});

test('a room that the service refuses is closed', async () => {
  const refusal = new GatewayError('refused', 'the room has ended', 404);
  const rooms = { fetchCachedRecord: () => Promise.reject(refusal), payEntry: async () => {} };
  const door = releaseAfterTest(new RoomDoor(rooms, 'a', new RecordedTelemetry()));
  await door.look();
  expect(door.door.value).toEqual({ kind: 'closed', message: 'the room has ended' });
});
