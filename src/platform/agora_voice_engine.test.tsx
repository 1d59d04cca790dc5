/*
 * Tests AgoraVoiceEngine with a fake client library but real browser media tracks. The fake client
 * keeps the handlers that the channel registers, and heard calls them as the library would. Each
 * callback of the channel adds a line to told, so one comparison checks both what was reported and
 * in which order.
 */
import type { IAgoraRTCClient, IAgoraRTCRemoteUser } from 'agora-rtc-sdk-ng';
import { beforeEach, expect, test, vi } from 'vitest';
import { AgoraVoiceEngine } from './agora_voice_engine.ts';
import type { VoiceChannel } from './platform.ts';

const place = { appId: 'app', channelId: 'c1', token: 't1' };
/**
 * Belongs to a controller that nobody aborts, for joins that the caller does not cancel.
 */
const never = new AbortController().signal;

/**
 * The engine puts these tracks into a MediaStream, whose constructor accepts only real ones.
 */
const trackOf = (media: MediaStream) => ({ getMediaStreamTrack: () => media.getTracks()[0]! });
const voice = trackOf(new AudioContext().createMediaStreamDestination().stream);
const picture = trackOf(document.createElement('canvas').captureStream());

class FakeMicrophone {
  readonly setMuted = vi.fn(async () => {});
  readonly close = vi.fn();
  end = () => {};

  /**
   * Keeps the handler, so that a test can call end() to act out the loss of the device.
   */
  on(_: 'track-ended', told: () => void): void {
    this.end = told;
  }
}

let heard: (event: string, ...args: unknown[]) => void;
let client: {
  [name in 'join' | 'publish' | 'unpublish' | 'subscribe' | 'renewToken' | 'leave']: ReturnType<typeof vi.fn>;
};
let microphone: FakeMicrophone;
let openMicrophone: ReturnType<typeof vi.fn<() => Promise<FakeMicrophone>>>;
let engine: AgoraVoiceEngine;
let told: string[];

beforeEach(() => {
  const listeners = new Map<string, (...args: unknown[]) => void>();
  // An event without a handler is ignored. The map holds one handler for each event name.
  heard = (event, ...args) => listeners.get(event)?.(...args);
  client = {
    join: vi.fn(async () => 5),
    publish: vi.fn(async () => {}),
    unpublish: vi.fn(async () => {}),
    subscribe: vi.fn(async () => {}),
    renewToken: vi.fn(async () => {}),
    leave: vi.fn(async () => heard('connection-state-change', 'DISCONNECTED')),
  };
  microphone = new FakeMicrophone();
  openMicrophone = vi.fn(async () => microphone);
  // Copies the mocks by reference: a test must change the behaviour of client.join, because
  // assigning a new function to it would not reach the engine.
  const standIn = { ...client, on: listeners.set.bind(listeners) };
  const library = {
    createClient: () => standIn as unknown as IAgoraRTCClient,
    createMicrophoneAudioTrack: openMicrophone as never,
    disableLogUpload: () => {},
    setLogLevel: () => {},
  };
  // The short limit of 50 ms lets the test of an unanswered join finish quickly.
  engine = new AgoraVoiceEngine(library, 50);
  told = [];
});

const join = (signal = never): Promise<VoiceChannel> =>
  engine.joinChannel(
    place,
    {
      // The list of kinds is joined by commas, so a stream without tracks gives "7 " with nothing
      // after the space.
      onFirstRemoteMedia: (id, media) => told.push(`${id} ${media.getTracks().map(({ kind }) => kind)}`),
      onUserOffline: (id) => told.push(`${id} left`),
      onTokenExpiring: () => told.push('token expiring'),
      onDisconnected: () => told.push('disconnected'),
      onMicrophoneChange: (works) => told.push(works ? 'microphone works' : 'microphone lost'),
    },
    signal,
  );

/** Sends an event of the other user, with the tracks that they have after it. */
async function other(event: string, kind: 'audio' | 'video', has: { audio?: boolean; video?: boolean }) {
  // Both tracks are present every time; only the two flags decide what the engine may report.
  const user: Partial<IAgoraRTCRemoteUser> = {
    uid: 7,
    hasAudio: has.audio === true,
    hasVideo: has.video === true,
    audioTrack: voice as never,
    videoTrack: picture as never,
  };
  heard(event, user, kind);
  // Lets the callback that follows the resolved subscribe run, which reports the media.
  await Promise.resolve();
}

test("reports a user's audio and video until they leave", async () => {
  const channel = await join();
  expect(client.join).toHaveBeenCalledWith('app', 'c1', 't1', null);
  expect(client.publish).toHaveBeenCalledWith(microphone);
  await other('user-published', 'audio', { audio: true });
  await other('user-published', 'video', { audio: true, video: true });
  // Reports nothing, so told has no line for this step.
  await other('user-unpublished', 'audio', { video: true }); // a moment without sound
  await other('user-unpublished', 'video', {});
  heard('user-left', { uid: 7 });
  expect(told).toEqual(['7 audio', '7 audio,video', '7 ', '7 left']);

  await channel.enableLocalAudio(false);
  expect(microphone.setMuted).toHaveBeenCalledWith(true);
  await channel.leaveChannel();
  // The second call must do nothing: leave and close are counted once each.
  await channel.leaveChannel();
  expect([client.leave, microphone.close].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

test('replaces a lost microphone as soon as there is one, and keeps it muted', async () => {
  const channel = await join();
  await channel.enableLocalAudio(false);
  // The first attempt to replace the microphone fails, which is what leads to the report of the
  // loss.
  openMicrophone.mockRejectedValueOnce(new Error('none'));
  microphone.end();
  await vi.waitFor(() => expect(told).toEqual(['microphone lost']));
  const next = new FakeMicrophone();
  // Must be set before the event below, which starts the next attempt.
  openMicrophone.mockResolvedValueOnce(next);
  navigator.mediaDevices.dispatchEvent(new Event('devicechange'));
  await vi.waitFor(() => expect(told).toEqual(['microphone lost', 'microphone works']));
  expect(client.unpublish).toHaveBeenCalledWith(microphone);
  expect(client.publish).toHaveBeenLastCalledWith(next);
  expect(next.setMuted).toHaveBeenCalledWith(true);
  await channel.leaveChannel();
  // The lost microphone was closed when it was replaced, the new one on leaving.
  expect([microphone.close, next.close].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

test('asks for a new token, and reports a lost channel even while nobody else is there', async () => {
  const channel = await join();
  heard('token-privilege-will-expire');
  await channel.renewToken('t2');
  expect(client.renewToken).toHaveBeenCalledWith('t2');
  // No user has published anything, so the report cannot depend on remote media.
  heard('connection-state-change', 'DISCONNECTED');
  expect(told).toEqual(['token expiring', 'disconnected']);
  await channel.leaveChannel();
});

test('a connection that breaks may return for a while', async () => {
  const channel = await join();
  // The clock is faked only after the join, so the channel's reconnect timer is the one under
  // control.
  vi.useFakeTimers();
  heard('connection-state-change', 'RECONNECTING');
  // 15 seconds stay below the limit of 20, and CONNECTED then cancels the timer, so even another
  // minute reports nothing.
  vi.advanceTimersByTime(15_000);
  heard('connection-state-change', 'CONNECTED');
  vi.advanceTimersByTime(60_000);
  expect(told).toEqual([]);
  heard('connection-state-change', 'RECONNECTING');
  // The count started from zero again: the full 20 seconds are needed, not the 5 left over from
  // the first break.
  vi.advanceTimersByTime(20_000);
  expect(told).toEqual(['disconnected']);
  vi.useRealTimers();
  await channel.leaveChannel();
});

test('leaving a channel, or failing to join it, does not report it as lost', async () => {
  const left = await join();
  // The fake leave sends DISCONNECTED, which must not reach told.
  await left.leaveChannel();
  // Here the same event comes before the join has succeeded; the caller learns of it from the
  // rejection alone.
  client.join.mockImplementationOnce(async () => {
    heard('connection-state-change', 'DISCONNECTED');
    throw new Error('refused');
  });
  await expect(join()).rejects.toThrow('joining the voice channel');
  expect(told).toEqual([]);
});

test.each<[string, AbortSignal, string]>([
  ['the servers do not answer', never, 'joining the voice channel'],
  ['the person has hung up', AbortSignal.abort(new Error('hung up')), 'hung up'],
])('a failed join leaves the channel and closes the microphone: %s', async (_, signal, message) => {
  // This join never settles. In the first case the 50 ms limit ends the wait; in the second the
  // signal is already aborted, so the join is not even tried.
  client.join.mockReturnValue(new Promise(() => {}));
  // A cancelled join rejects with the caller's own reason, not with a PlatformError.
  await expect(join(signal)).rejects.toThrow(message);
  expect([client.leave, microphone.close].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});
