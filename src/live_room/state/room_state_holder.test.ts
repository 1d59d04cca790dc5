/*
 * Tests the life of a room from entering to release, and the requests it makes. `TestRoom` stands
 * in for the services and records what the room did: `commands` for the worker, `asked` for calls
 * to the room's server, and `gone` for rooms taken off the lists. Many cases check that something
 * happens exactly once or not at all, so they compare whole lists instead of looking for one
 * entry. Where nothing should happen, the test first lets a timer pass, so that late work has had
 * its chance.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { roomDetailWire, roomEventPayloadWire as told } from '#data/rooms/wire.ts';
import { FakeGateway, refusal, unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { findRoomAddress } from '../connection/room_server.ts';
import { texts } from '../texts.ts';
import { roomRequests, roomServerWire as wire } from '../wire.ts';
import { RoomRequests } from './room_requests.ts';

afterEach(() => void vi.useRealTimers());

/**
 * Resolves once the worker has been started, so that a test can push updates straight away. The
 * room is released after the test even if an expectation fails.
 */
async function enter(): Promise<TestRoom> {
  const test = new TestRoom();
  releaseAfterTest(test.room);
  test.room.start();
  await expect.poll(() => test.started).toBe(true);
  return test;
}

const plain = {
  name: 'a',
  protocol: 'http',
  domain: ['test.local'],
  ip: [],
  port: 1,
  point: 'a',
  direct: false,
};

// Plain http is used only in development and for a listed domain. Port 80 is the default of http,
// so the URL drops it in the first row, while 8443 stays in the second. Without a host there is no
// address.
test.each([
  [true, 'test.local', '80', 'http://test.local/'],
  [true, 'rooms.example', '8443', 'https://rooms.example:8443/'],
  [false, 'test.local', '', 'https://test.local/'],
  [false, '', '80', undefined],
])('in development %s, host "%s" and port "%s" are %s', (development, host, port, expected) => {
  const services = { plain: { ...plain, protocol: 'http' as const } };
  expect(findRoomAddress({ development, services }, { host, port })?.href).toBe(expected);
});

test('reports leaving to the room server, and sends credentials only in headers', async () => {
  const { room, asked, commands } = await enter();
  room.release();
  // A second release and a refresh after it must add neither a command nor another request to
  // leave.
  room.release();
  room.worker.refresh();
  expect(commands).toEqual(['start', 'release']);
  expect(asked).toMatchObject([
    {
      url: `https://rooms.example/${wire.leavePath}?${wire.room}=9001`,
      headers: { [wire.token]: 'token of 1', [wire.device]: 'phone' },
    },
  ]);
});

test('a room left before its details arrive is never polled', async () => {
  const test = new TestRoom();
  // Holding the answer back makes the person leave between the request for the details and their
  // arrival.
  const held = test.gateway.hold(roomRequests.detailPath);
  test.room.start();
  test.room.release();
  held.release();
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect([test.started, test.asked]).toEqual([false, []]);
});

test('the room server hears of nobody who has not been admitted', async () => {
  const admitted = new ValueHolder<true | null>(null);
  const test = new TestRoom({}, undefined, { admitted });
  releaseAfterTest(test.room);
  test.room.start();
  await expect.poll(() => test.room.detail.value).not.toBeNull();
  // The details are known by now. One more timer turn lets the code after them run, so a worker
  // that has not started is really waiting for admission.
  await new Promise((resolve) => setTimeout(resolve));
  expect(test.started).toBe(false);
  admitted.value = true;
  await expect.poll(() => test.started).toBe(true);
});

test('a room whose details fail to load retries by itself, or sooner when asked', async () => {
  // Only these two timers are faked, so 5000 ms, the holder's retry delay, pass at once while
  // promises settle as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const detail = { userId: '7', [roomDetailWire.roomId]: '9001', [roomDetailWire.host]: 'rooms.example' };
  for (const retry of [
    (_: TestRoom) => vi.advanceTimersByTimeAsync(5000),
    ({ room }: TestRoom) => room.connect(),
  ]) {
    const test = new TestRoom();
    releaseAfterTest(test.room);
    test.gateway.answer(roomRequests.detailPath, unreachable());
    // `connect` resolves even though loading fails: the failure goes to `error`, and a retry is
    // scheduled.
    await test.room.connect();
    expect(test.room.error.value).toMatchObject({ kind: 'unreachable' });
    test.gateway.answer(roomRequests.detailPath, detail);
    await retry(test);
    expect([test.room.error.value, test.started]).toEqual([null, true]);
  }
});

test('data that failed to load at the start arrives later, at the latest when the network is back', async () => {
  const restored = new Emitter();
  const gateway = new FakeGateway({
    [roomRequests.entryPath]: unreachable(),
    [roomRequests.contestPath]: unreachable(),
  });
  const left = new AbortController();
  const requests = new RoomRequests(gateway, '9001', left.signal, restored);
  const answers = Promise.all([requests.entry('7'), requests.contest(), requests.runningChallenge()]);
  // A listener on `restored` shows that a first try has failed and its load now waits for the
  // network.
  await expect.poll(() => restored.listened).toBe(true);
  gateway.answer(roomRequests.entryPath, {}).answer(roomRequests.contestPath, {});
  restored.emit();
  expect(await answers).toEqual([expect.anything(), null, null]);
  // One failed try and one successful one, although both `contest` and `runningChallenge` asked.
  expect(gateway.callsOf(roomRequests.contestPath)).toHaveLength(2);
  gateway.answer(roomRequests.entryPath, unreachable());
  const late = requests.entry('7');
  left.abort();
  await expect(late).rejects.toThrow();
  // Leaving must also remove the listener, or the waiting load would outlive the room.
  expect(restored.listened).toBe(false);
});

// The empty answer counts as unreadable because the countdown's seconds are required.
test.each([
  ['a refusal', refusal(403)],
  ['an unreadable answer', {}],
])('data that failed to load because of %s is not asked for again', async (_, answer) => {
  const restored = new Emitter();
  const gateway = new FakeGateway({ [roomRequests.offerPath]: answer });
  const requests = new RoomRequests(gateway, '9001', new AbortController().signal, restored);
  await expect(requests.offerCountdown()).rejects.toThrow();
  expect(gateway.callsOf(roomRequests.offerPath)).toHaveLength(1);
});

test('a room that has ended is removed from the lists once', async () => {
  const { room, gone, receive } = await enter();
  receive({ onAir: true });
  expect(room.ended.value).toBe(false);
  receive({ onAir: false });
  // The repeated update must not remove the room from the lists again.
  receive({ onAir: false });
  expect([room.ended.value, gone]).toEqual([true, ['9001']]);
});

test('a removed person gets no more updates; others only read about it', async () => {
  const { room, gone, receive, commands } = await enter();
  const removal = (id: string) => ({
    events: [{ kind: 'removal', payload: { [told.userId]: id, [told.notice]: '' } }] as const,
  });
  // The person in the test room has id 1, so the removal of 2 concerns somebody else.
  receive(removal('2'));
  expect(room.removed.value).toBeNull();
  receive(removal('1'));
  receive(removal('1'));
  expect([room.removed.value, gone]).toEqual([texts.removed, ['9001']]);
  // The worker is released by the removal itself; the test does not release the room before this.
  expect(commands).toEqual(['start', 'release']);
});

test("updates the host's profile, unless the person has left", async () => {
  for (const [leaves, name] of [
    [false, '新名字'],
    [true, '老板'],
  ] as const) {
    const { room } = new TestRoom({ displayName: '老板' }, async (id) =>
      newUserProfile({ id, displayName: '新名字' }),
    );
    room.start();
    // Leaving comes before the loaded profile can arrive, so the late answer must not change the
    // host's name.
    if (leaves) room.release();
    await new Promise((resolve) => setTimeout(resolve));
    expect(room.host.value.displayName).toBe(name);
    room.release();
  }
});
