/*
 * Runs a VoiceEngineSession with a real CallService on a fake clock, against a fake gateway, fake
 * pushes, fake window locks and a mocked engine. start() creates the session, whose constructor
 * begins joining at once, so a test advances the clock, often by 0 ms, to let the pending promises
 * settle. It then acts through the session's methods, through the engine callbacks kept in
 * `events`, or through `pushes`. The outcome is read from the session's signals, the requests the
 * gateway recorded and the telemetry.
 */
import { beforeEach, expect, type Mock, test, vi } from 'vitest';
import { unlessAborted } from '#core/unless_aborted.ts';
import { profileWire } from '#data/people/wire.ts';
import type { VoiceChannelEvents, VoiceChannelPlace, VoiceEngine } from '#platform/platform.ts';
import { FakeGateway, refusal, unreachable } from '#testing/fake_gateway.ts';
import { FakePushes } from '#testing/fake_pushes.ts';
import { fakeWindowLocks } from '#testing/fake_window_locks.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { pushKinds } from '../pushed_messages.ts';
import { CallService } from './call_service.ts';
import { VoiceEngineSession } from './voice_engine_session.ts';
import { callWire as wire } from './wire.ts';

const CALL = 7;
/**
 * The session passes the stream on without reading it, so an empty object will do.
 */
const media = {} as MediaStream;

let gateway: FakeGateway;
let pushes: FakePushes;
let telemetry: RecordedTelemetry;
let place: VoiceChannelPlace | undefined;
/**
 * Set when joinChannel's default implementation runs and not cleared between tests, so a test has
 * to let its own join get that far before it fires an event.
 */
let events: VoiceChannelEvents | undefined;
/**
 * One object serves all joins, so within a test the call counts add up over several sessions.
 */
const channel = {
  enableLocalAudio: vi.fn(async () => {}),
  renewToken: vi.fn(async () => {}),
  leaveChannel: vi.fn(async () => {}),
};
const onPaid = vi.fn();
let calls: CallService;
let takeWindowLock: Mock<ReturnType<typeof fakeWindowLocks>>;
const learn = vi.fn();
const withdraw = vi.fn();
const joinChannel = vi.fn<VoiceEngine['joinChannel']>(async (to, heard) => {
  place = to;
  events = heard;
  return channel;
});

beforeEach(() => {
  vi.useFakeTimers();
  // Forgets the recorded calls but keeps the implementations, so joinChannel still fills `place`
  // and `events` in the next test.
  vi.clearAllMocks();
  const owner = { [profileWire.userId]: '10002' };
  // The channel answer carries a token too. The session spreads the token answer over it, so 't1'
  // has to win over 'an older one'.
  gateway = new FakeGateway({
    [wire.entryPath]: { [wire.id]: CALL, ...owner, [wire.price]: 30 },
    [wire.channelPath]: {
      ...owner,
      [wire.roomId]: 'r1',
      [wire.channelId]: 'c1',
      [wire.token]: 'an older one',
    },
    [wire.tokenPath]: { [wire.token]: 't1' },
    [wire.endPath]: { [wire.seconds]: 3 },
    ...Object.fromEntries([wire.alivePath, wire.joinedPath].map((path) => [path, null])),
  });
  pushes = new FakePushes();
  telemetry = new RecordedTelemetry();
  // One set of locks per test, shared by the windows opened in it. The spy around it lets a test
  // look at the signals with which locks were taken.
  takeWindowLock = vi.fn(fakeWindowLocks());
});

/**
 * Reads the faked clock, so deadlines computed from Date.now() in a test agree with the countdown
 * of a request.
 */
const serverTime = async () => Date.now();
/**
 * A second CallService on the same gateway, pushes and locks behaves like another window of the
 * same person.
 */
const openWindow = () => releaseAfterTest(new CallService({ gateway, pushes, serverTime, takeWindowLock }));

/**
 * Passes no entry, so joining starts with a request for it. Replaces `calls`, so a spy on that
 * service can be set only after start() and has to be there before the call ends.
 */
function start() {
  const run = telemetry.openTrackRun('call', { fields: { calleeId: CALL } });
  const settings = { ready: async () => ({ callAppId: 'app' }) };
  const relations = { beginRequest: () => learn };
  calls = openWindow();
  const services = { gateway, pushes, calls, settings, relations, engine: { joinChannel }, telemetry };
  const options = { callId: CALL, entry: null, run, onPaid };
  return releaseAfterTest(new VoiceEngineSession(services, options));
}

const count = (path: string) => gateway.callsOf(path).length;
const ends = () => gateway.paramsOf(wire.endPath);

test("joins a call, counts from the other person's first media, and ends once", async () => {
  const session = start();
  vi.spyOn(calls, 'answeredRequest').mockReturnValue({ withdraw });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(place).toEqual({ appId: 'app', channelId: 'c1', token: 't1' });
  expect(session.channelInfo.value).toMatchObject({ roomId: 'r1', peer: { id: '10002' } });
  expect(learn).toHaveBeenCalledWith([expect.objectContaining({ id: '10002' })]);
  // Heartbeats go out at 0, 5000 and 10000 ms, which makes three. The seconds are still null
  // because they count from the other person's media, not from joining.
  expect([count(wire.alivePath), count(wire.joinedPath), session.elapsedSeconds.value]).toEqual([3, 1, null]);

  events?.onFirstRemoteMedia(1, media);
  await vi.advanceTimersByTimeAsync(2000);
  events?.onFirstRemoteMedia(2, media); // they return after a short break
  await vi.advanceTimersByTimeAsync(1000);
  // The second media event restarts the ticker but keeps the first connectedAt: 2000 ms plus 1000
  // ms gives 3, where a new start would give 1.
  expect([session.remoteMedia.value, session.elapsedSeconds.value]).toEqual([media, 3]);

  // The first endCall clears the channel before it awaits anything, so the second finds none and
  // returns. That is why only 'hangup' is reported.
  await Promise.all([session.endCall('hangup'), session.endCall('offline')]);
  expect(ends()).toEqual([{ [wire.callId]: CALL, [wire.seconds]: 3, [wire.reason]: 'hangup' }]);
  expect(session.end.value).toEqual({ result: { durationSeconds: 3 } });
  const beats = count(wire.alivePath);
  // Time for four more heartbeats and twenty more seconds, had endCall not stopped both timers.
  await vi.advanceTimersByTimeAsync(20_000);
  expect([count(wire.alivePath), session.elapsedSeconds.value]).toEqual([beats, 3]);
  expect(channel.leaveChannel).toHaveBeenCalledOnce();
  expect(withdraw).not.toHaveBeenCalled();
  expect(telemetry.records).toHaveLength(2); // the other person joined, and the call ended
});

test('hanging up takes effect at once, however slowly the service answers', async () => {
  const session = start();
  await vi.advanceTimersByTimeAsync(0);
  await session.setMuted(true);
  expect([channel.enableLocalAudio.mock.calls, session.muted.value]).toEqual([[[false]], true]);
  const held = gateway.hold(wire.endPath);
  const ended = session.endCall('hangup');
  // Checked without awaiting: endCall sets the empty end synchronously, and the result follows
  // when the service answers.
  expect(session.end.value).toEqual({});
  // A lock counts as held while the signal it was taken with has not been aborted.
  const isLocked = () => takeWindowLock.mock.calls.some(([, signal]) => !signal.aborted);
  await vi.advanceTimersByTimeAsync(0);
  expect(isLocked()).toBe(true);
  held.release();
  await ended;
  expect(session.end.value).toEqual({ result: { durationSeconds: 3 } });
  expect(isLocked()).toBe(false);
});

test('the end is not repeated once the same person is called again, in any window: it would end the next call', async () => {
  const session = start();
  await vi.advanceTimersByTimeAsync(0);
  // Never let go, so the report stays open until a new request to the same person cancels it.
  gateway.hold(wire.endPath);
  const ended = session.endCall('hangup');
  await vi.advanceTimersByTimeAsync(0);
  const otherWindow = openWindow();
  const call = (entryId: number) =>
    releaseAfterTest(otherWindow.runTimedRequest({ entryId, withVideo: true }));
  // A request to somebody else leaves the report alone, since the end of this call cannot hurt
  // theirs.
  call(CALL + 1);
  await vi.advanceTimersByTimeAsync(0);
  expect(session.end.value).toEqual({});
  call(CALL);
  await ended;
  expect(session.end.value).toEqual({ result: null });
  expect(onPaid).toHaveBeenCalledOnce();
});

test('a call that takes long to leave ends neither the next request nor the next call with the same person', async () => {
  const answer = { [wire.id]: CALL, [wire.userId]: '10002', [wire.userName]: '阿南' };
  // The deadline is in whole seconds. Rounding up and adding 60 leaves the request between 60 and
  // 61 seconds, so it cannot time out during the test.
  gateway.answer(wire.openPath, {
    [wire.deadline]: Math.ceil(Date.now() / 1000) + 60,
    [wire.aliveInterval]: 5,
  });
  gateway.answer(wire.closePath, null);
  // Keeps the join pending after the hang-up. The report waits for the channel to be left, so it
  // cannot go out before the second request is made.
  const joining = Promise.withResolvers<typeof channel>();
  joinChannel.mockReturnValueOnce(joining.promise);
  const session = start();
  const request = async () => {
    releaseAfterTest(calls.runTimedRequest({ entryId: CALL, withVideo: true }));
    await vi.advanceTimersByTimeAsync(0);
    pushes.push({ kind: pushKinds.callEnded, [wire.answered]: answer });
  };
  await request();
  // Picks up the answered request right here, before the second one takes its place under the same
  // entry.
  const ended = session.endCall('hangup');
  await request();
  joining.reject(new Error('left meanwhile'));
  await ended;
  const [first] = gateway.paramsOf(wire.openPath);
  // The join failed, so the session withdraws the request it picked up at the hang-up. The key
  // proves that it is the first one and that the second stays open.
  expect(gateway.paramsOf(wire.closePath)).toEqual([{ [wire.key]: first![wire.key] }]);
  expect(ends()).toEqual([]);
});

test('the service learns of the end, with the length of the call, once the network has returned', async () => {
  const session = start();
  await vi.advanceTimersByTimeAsync(0);
  events?.onFirstRemoteMedia(1, media);
  await vi.advanceTimersByTimeAsync(3000);
  gateway.answer(wire.endPath, unreachable());
  await session.endCall('hangup');
  session.release();
  await vi.advanceTimersByTimeAsync(10_000);
  gateway.answer(wire.endPath, { [wire.seconds]: 3 });
  // The failed first try has already called onPaid once, so the count starts afresh for the report
  // that succeeds later.
  onPaid.mockClear();
  await vi.advanceTimersByTimeAsync(60_000);
  // The seconds were fixed at the hang-up, so a report sent after the release still carries 3.
  expect(ends().at(-1)).toMatchObject({ [wire.seconds]: 3 });
  expect(onPaid, 'the balance may be another one now').toHaveBeenCalledOnce();
});

// The steps are functions because `calls` is assigned by start(), after this table has been built.
test.each([
  ['the service has refused it', refusal(404), () => {}],
  ['the person has signed out', unreachable(), () => calls.release()],
])('the end is not repeated when %s', async (_, answer, then) => {
  const session = start();
  await vi.advanceTimersByTimeAsync(0);
  gateway.answer(wire.endPath, answer);
  await session.endCall('hangup');
  then();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(ends()).toHaveLength(1);
});

test.each<[string, () => void, string]>([
  ['the other has gone', () => events?.onUserOffline(1), 'offline'],
  ['the channel is lost', () => events?.onDisconnected(), 'offline'],
  [
    'the service says so',
    () => pushes.push({ kind: pushKinds.callEnded, [wire.ended]: { [wire.id]: CALL } }),
    'remote',
  ],
])('a call ends by itself: %s', async (_, happen, reason) => {
  const session = start();
  await vi.advanceTimersByTimeAsync(0);
  pushes.push({ kind: pushKinds.callEnded, [wire.ended]: { [wire.id]: 8 } }); // the end of another call
  expect(ends()).toEqual([]);
  happen();
  await vi.advanceTimersByTimeAsync(0);
  // No media arrived, so the session reports 0 seconds. The duration of 3 in the result comes from
  // the service's answer.
  expect(ends()).toMatchObject([{ [wire.seconds]: 0, [wire.reason]: reason }]);
  expect(session.end.value).toEqual({ result: { durationSeconds: 3 } });
});

test('the service learns that the person has joined, also when the network is gone for a while', async () => {
  gateway.answer(wire.joinedPath, unreachable());
  const session = start();
  await vi.advanceTimersByTimeAsync(20_000);
  gateway.answer(wire.joinedPath, null);
  await vi.advanceTimersByTimeAsync(20_000);
  const joined = count(wire.joinedPath);
  // More than two tries show that the message was repeated while the network was gone. The
  // unchanged count afterwards shows that one success ends the repeating.
  expect(joined).toBeGreaterThan(2);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(count(wire.joinedPath)).toBe(joined);

  gateway.answer(wire.endPath, unreachable());
  await session.endCall('hangup');
  expect(session.end.value).toEqual({ result: null });
  expect(onPaid).toHaveBeenCalledOnce(); // the call may have cost something all the same
});

test('a call gets a new token before the last one expires, and tries until it is over', async () => {
  const session = start();
  await vi.advanceTimersByTimeAsync(0);
  gateway.answer(wire.tokenPath, unreachable());
  events?.onTokenExpiring();
  await vi.advanceTimersByTimeAsync(500);
  expect(channel.renewToken).not.toHaveBeenCalled();
  gateway.answer(wire.tokenPath, { [wire.token]: 't2' });
  await vi.advanceTimersByTimeAsync(1000);
  expect(channel.renewToken.mock.calls).toEqual([['t2']]);

  gateway.answer(wire.tokenPath, unreachable());
  events?.onTokenExpiring();
  // Ending aborts the signal that the renewal retries under, so no further token is asked for in
  // the minute that follows.
  await session.endCall('hangup');
  const asked = count(wire.tokenPath);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(count(wire.tokenPath)).toBe(asked);
});

test('a call that the other person ends before it is joined is over at once', async () => {
  gateway.hold(wire.channelPath);
  const session = start();
  vi.spyOn(calls, 'answeredRequest').mockReturnValue({ withdraw });
  await vi.advanceTimersByTimeAsync(0);
  pushes.push({ kind: pushKinds.callEnded, [wire.ended]: { [wire.id]: CALL } });
  await vi.advanceTimersByTimeAsync(0);
  expect(ends()).toMatchObject([{ [wire.reason]: 'remote' }]);
  // Ending aborts the requests of the join, so it stops before it publishes the channel info or
  // reaches the engine. Having never joined, the session withdraws the request as well.
  expect([session.channelInfo.value, joinChannel.mock.calls.length]).toEqual([null, 0]);
  expect(withdraw).toHaveBeenCalledOnce();
});

test.each<[string, () => void]>([
  ['the service', () => gateway.answer(wire.channelPath, refusal(404, '通话已经结束'))],
  ['the engine', () => joinChannel.mockRejectedValueOnce(new Error('通话已经结束'))],
])('a call that cannot begin gives the reason and ends: %s', async (_, fail) => {
  // Has to come before start(), which begins joining at once.
  fail();
  const session = start();
  await vi.advanceTimersByTimeAsync(0);
  expect(session.failure.value).toMatchObject({ message: '通话已经结束' });
  expect(ends()).toMatchObject([{ [wire.reason]: 'failed' }]);
  // The run is finished with the failure before endCall finishes it again, and that second finish
  // adds no third record.
  expect(telemetry.records).toMatchObject([{ origin: 'call 7 join' }, { result: 'failure' }]);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(count(wire.alivePath)).toBe(1);
});

test('hanging up while joining does not report the person as connected', async () => {
  // An engine that heeds the signal: its join would never settle by itself and rejects once the
  // call ends.
  joinChannel.mockImplementationOnce((_, __, signal) => unlessAborted(new Promise(() => {}), signal));
  const session = start();
  await vi.advanceTimersByTimeAsync(1000);
  await session.endCall('hangup');
  expect(ends()).toMatchObject([{ [wire.reason]: 'hangup' }]);

  // An engine that ignores the signal: hung up at 100 ms, it still delivers a channel at 500 ms,
  // which the session then has to leave.
  joinChannel.mockImplementationOnce(async () => {
    await new Promise((resolve) => setTimeout(resolve, 500)); // a message now would come too late
    return channel;
  });
  const late = start();
  await vi.advanceTimersByTimeAsync(100);
  // Not awaited, because it waits for the join, whose timer moves only with the next line.
  void late.endCall('hangup');
  await vi.advanceTimersByTimeAsync(1000);
  expect([channel.leaveChannel.mock.calls.length, ends().length, count(wire.joinedPath)]).toEqual([1, 2, 0]);
});

test('releasing the session without hanging up ends the call too, even while joining', async () => {
  const held = gateway.hold(wire.tokenPath);
  const early = start();
  await vi.advanceTimersByTimeAsync(0);
  // The token is still held back here, so the call ends before the engine has been asked to join.
  early.release();
  held.release();
  await vi.advanceTimersByTimeAsync(0);
  expect([joinChannel.mock.calls.length, ends().length]).toEqual([0, 1]);

  const late = start();
  await vi.advanceTimersByTimeAsync(0);
  late.release();
  await vi.advanceTimersByTimeAsync(0);
  expect([channel.leaveChannel.mock.calls.length, ends().length]).toEqual([1, 2]);
  // Once for each session, although both were released before their result came.
  expect(onPaid).toHaveBeenCalledTimes(2);
});
