/*
 * Follows a record that belongs to the signed-in person through loading, retries, refreshes and
 * sign-out. Time is faked: a test moves the clock by hand and reads from the number of gateway
 * calls how many tries were made. Each test begins with person 7 signed in and a gateway that
 * cannot be reached, so loading fails until the test sets an answer.
 */
import { effect } from '@preact/signals-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { Emitter, type Events } from '#core/emitter.ts';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { SessionRecord } from './session_record.ts';

const PATH = 'record';
let gateway: FakeGateway;
let session: FakeSession;

beforeEach(() => {
  vi.useFakeTimers();
  gateway = new FakeGateway({ [PATH]: unreachable() });
  session = new FakeSession('7');
});

const open = (restored?: Events) =>
  releaseAfterTest(new SessionRecord(session, gateway, { path: PATH, read: String, restored }));

test('tries five times after sign-in, three seconds apart', async () => {
  const record = open();
  // The numbers are the calls expected at 0, 3, 6, 9, 12 and 15 seconds. The failure appears with
  // the fifth, and the repeated 5 shows that no sixth follows.
  for (const tries of [1, 2, 3, 4, 5, 5]) {
    expect([gateway.calls.length, record.failure.value !== null]).toEqual([tries, tries === 5]);
    await vi.advanceTimersByTimeAsync(3000);
  }
  expect(record.value.value).toBeNull();
});

test('a needed record is retried until it loads, with growing pauses; `ready` retries at once', async () => {
  const options = { path: PATH, read: String, needed: true };
  const record = releaseAfterTest(new SessionRecord(session, gateway, options));
  // The first call is made at once, four follow at three seconds, and four more after 6, 12, 24
  // and 48 seconds: nine in 102 seconds.
  await vi.advanceTimersByTimeAsync(4 * 3000 + 6000 + 12_000 + 24_000 + 48_000);
  expect(gateway.calls).toHaveLength(9);
  await expect(record.refresh()).rejects.toThrow('nothing answered');
  await vi.advanceTimersByTimeAsync(60_000);
  // A refresh that ended the schedule would leave the count at about ten.
  expect(gateway.calls.length, 'the refresh has not ended the tries').toBeGreaterThan(11);
  gateway.answer(PATH, 'here');
  expect(await record.ready()).toBe('here');
});

test('a sign-out ends the retries, another sign-in starts again', async () => {
  const record = open();
  await vi.advanceTimersByTimeAsync(1000);
  session.signOut();
  // Ten seconds would have held three more tries, at 3, 6 and 9 seconds.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(gateway.calls).toHaveLength(1);
  gateway.answer(PATH, 'mine');
  session.signIn('8');
  // Moving the clock by zero lets waiting promises settle without starting a later try.
  await vi.advanceTimersByTimeAsync(0);
  expect(record.value.value).toBe('mine');
  session.signOut();
  expect(record.value.value).toBeNull();
});

test('a failed record is retried when it is needed or the network returns', async () => {
  const restored = new Emitter();
  const record = open(restored);
  // The first round of five is over after 12 seconds, so nothing is running when the network
  // returns.
  await vi.advanceTimersByTimeAsync(20_000);
  restored.emit();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(gateway.calls).toHaveLength(10);
  const ready = record.ready();
  // Lets call 11 fail before the answer is set; call 12, three seconds later, then succeeds.
  await vi.advanceTimersByTimeAsync(0);
  gateway.answer(PATH, 'here');
  await vi.advanceTimersByTimeAsync(3000);
  expect(await ready).toBe('here');
  expect(gateway.calls).toHaveLength(12);
});

test('`ready` fails when the person signs out', async () => {
  gateway.hold(PATH);
  const record = open();
  // The expectation is attached before the sign-out, so the rejection is already handled when it
  // comes.
  const ready = expect(record.ready()).rejects.toThrow();
  session.signOut();
  await ready;
  await expect(record.ready()).rejects.toThrow();
});

test('a failed refresh keeps the value until the next look, and interrupted retries continue', async () => {
  const record = open();
  await vi.advanceTimersByTimeAsync(1000);
  await expect(record.refresh()).rejects.toThrow('nothing answered');
  await vi.advanceTimersByTimeAsync(0);
  gateway.answer(PATH, 'first');
  // Long enough for the next try of the first load, which the failed refresh had interrupted.
  await vi.advanceTimersByTimeAsync(3000);
  expect(record.value.value).toBe('first');
  gateway.answer(PATH, unreachable());
  await expect(record.refresh()).rejects.toThrow('nothing answered');
  expect(record.value.value).toBe('first');
  gateway.answer(PATH, 'second');
  // No `markStale` is needed: the failed refresh has left the value due for another load.
  await record.refreshIfStale(); // the next look
  expect(record.value.value).toBe('second');
});

test('two failed refreshes at once, during the first load, leave it going', async () => {
  const record = open();
  await vi.advanceTimersByTimeAsync(1000);
  const both = Promise.allSettled([record.refresh(), record.refresh()]);
  await vi.advanceTimersByTimeAsync(0);
  await both;
  gateway.answer(PATH, 'here');
  await vi.advanceTimersByTimeAsync(3000);
  expect(record.value.value).toBe('here');
});

test('a view that shows a missing record begins a new round of tries, also when it is marked meanwhile', async () => {
  const record = open();
  await vi.advanceTimersByTimeAsync(60_000);
  // The effect stands for a view. Looking at the record starts the new round and clears the
  // failure in the same step.
  const leave = effect(() => void record.refreshIfStale());
  expect(record.failure.value, 'it loads again').toBeNull();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([gateway.calls.length, record.failure.value]).toEqual([10, expect.any(Error)]);
  const answer = gateway.answer(PATH, 'here').hold(PATH);
  record.markStale();
  record.markStale(); // the first answer may be older than this
  answer.release();
  await vi.advanceTimersByTimeAsync(60_000);
  // Ten calls came from two rounds of five. The held request and one more after the second mark
  // make twelve.
  expect([gateway.calls.length, record.value.value]).toEqual([12, 'here']);
  leave();
});

test('a value changed during a refresh stays changed', async () => {
  gateway.answer(PATH, 'old');
  const record = open();
  await vi.advanceTimersByTimeAsync(0);
  const answer = gateway.hold(PATH);
  const refreshed = record.refresh();
  // The held answer is still 'old' and was asked for before this change, so it must not replace
  // 'new'. A refresh begun later may.
  record.update(() => 'new');
  answer.release();
  await refreshed;
  expect(record.value.value).toBe('new');
  gateway.answer(PATH, 'newer');
  await record.refresh();
  expect(record.value.value).toBe('newer');
});

test('views are told of a new answer only if it differs', async () => {
  const options = { path: PATH, read: (data: unknown) => data };
  gateway.answer(PATH, { price: 88 });
  const record = releaseAfterTest(new SessionRecord(session, gateway, options));
  const told = vi.fn();
  const stop = record.value.subscribe(told);
  await record.refresh();
  await record.refresh();
  gateway.answer(PATH, { price: 880 });
  await record.refresh();
  // The first call is the subscription itself, before anything has loaded. The repeated price of
  // 88 is not told again.
  expect(told.mock.calls).toEqual([[null], [{ price: 88 }], [{ price: 880 }]]);
  stop();
});

test('a refresh that another one replaces ends with it, when the value is there', async () => {
  const record = open();
  const answer = gateway.answer(PATH, 'new').hold(PATH);
  // Each promise notes the value at the moment it settles; a replaced refresh that ended too early
  // would note null.
  const seen = [record.refresh(), record.refresh()].map((refreshed) =>
    refreshed.then(() => record.value.value),
  );
  await vi.advanceTimersByTimeAsync(0);
  answer.release();
  expect(await Promise.all(seen)).toEqual(['new', 'new']);
  gateway.hold(PATH);
  const left = record.refresh();
  session.signOut();
  // Unlike `ready`, a refresh cut off by the sign-out resolves; a rejection would fail the test
  // here.
  await left;
});
