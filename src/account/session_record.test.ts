/*
 * Checks when a `SessionRecord` asks for its value, when it stops and what it keeps, as the person
 * signs in and out. Fake timers stand in for the pauses between tries, so moving the clock also
 * lets pending promises settle. Each test releases its record at the end.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { SessionRecord } from './session_record.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const fail = async (): Promise<string> => {
  throw new Error('no answer');
};

test('tries five times at sign-in, three seconds apart', async () => {
  const request = vi.fn(fail);
  const record = new SessionRecord(new FakeSession('7'), request);
  // The first try comes at once and the others at 3, 6, 9 and 12 seconds. The repeated 5 checks at
  // 15 seconds that no sixth follows.
  for (const tries of [1, 2, 3, 4, 5, 5]) {
    expect(request).toHaveBeenCalledTimes(tries);
    await vi.advanceTimersByTimeAsync(3000);
  }
  expect(record.value.value).toBeNull();
  record.release();
});

test('a sign-out ends the tries, another sign-in begins anew', async () => {
  const session = new FakeSession('7');
  const request = vi.fn(fail);
  const record = new SessionRecord(session, request);
  await vi.advanceTimersByTimeAsync(1000);
  session.signOut();
  // The sign-out came during the first pause; ten seconds would have brought three more tries had
  // it not been cancelled.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(request).toHaveBeenCalledTimes(1);
  request.mockResolvedValue('mine');
  session.signIn('8');
  await vi.advanceTimersByTimeAsync(0);
  expect(record.value.value).toBe('mine');
  session.signOut();
  expect(record.value.value).toBeNull();
  record.release();
});

test('what could not be loaded is tried again when someone needs it or the network returns', async () => {
  const restored = new Emitter();
  const request = vi.fn(fail);
  const record = new SessionRecord(new FakeSession('7'), request, { restored });
  await vi.advanceTimersByTimeAsync(20_000);
  restored.emit();
  await vi.advanceTimersByTimeAsync(20_000);
  // Five tries after sign-in and five after the network's return.
  expect(request).toHaveBeenCalledTimes(10);
  // Starts try 11, which still fails because the mock changes only afterwards; try 12 succeeds
  // three seconds later.
  const ready = record.ready();
  request.mockResolvedValue('here');
  await vi.advanceTimersByTimeAsync(3000);
  expect(await ready).toBe('here');
  expect(request).toHaveBeenCalledTimes(12);
  record.release();
});

test('whoever waits for the record is told when the person leaves', async () => {
  const session = new FakeSession('7');
  const record = new SessionRecord(session, () => new Promise<string>(() => {}));
  // The request never settles, so only the sign-out can end this wait. The expectation is attached
  // first, so the rejection is handled when it comes.
  const ready = expect(record.ready()).rejects.toThrow();
  session.signOut();
  await ready;
  await expect(record.ready()).rejects.toThrow();
  record.release();
});

test('a refresh that fails keeps what is here, and the tries that it interrupted go on', async () => {
  const request = vi.fn(fail);
  const record = new SessionRecord(new FakeSession('7'), request);
  await vi.advanceTimersByTimeAsync(1000);
  // Interrupts the pause after the first try. The caller gets the error, yet the tries must
  // resume, or 'first' would never arrive.
  await expect(record.refresh()).rejects.toThrow('no answer');
  request.mockResolvedValue('first');
  await vi.advanceTimersByTimeAsync(3000);
  expect(record.value.value).toBe('first');
  request.mockImplementation(fail);
  await expect(record.refresh()).rejects.toThrow('no answer');
  expect(record.value.value).toBe('first');
  record.release();
});
