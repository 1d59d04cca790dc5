/*
 * Runs the voice engine in a real browser page with a fake server socket and silent generated
 * streams as microphones. `join` starts joining and hands out the emitters through which a test
 * speaks as the server. Each test first awaits `reached`, then emits, and checks what became of
 * the microphone tracks.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { PageVoiceEngine } from './page_voice_engine.ts';
import type { SocketClosed } from './platform.ts';

/** Starts to join a channel. The test plays the server. */
function join() {
  const newStream = () => new AudioContext().createMediaStreamDestination().stream;
  const streams = [newStream(), newStream()] as const;
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  // The first opening gets the first stream; the replacement after an unplugged microphone gets
  // the second.
  for (const stream of streams) open.mockResolvedValueOnce(stream);
  onTestFinished(() => open.mockRestore());
  const [opened, received, closed] = [new Emitter(), new Emitter<string>(), new Emitter<SocketClosed>()];
  const socket = { opened, received, closed, send: () => {}, close: () => {} };
  const events = {
    onFirstRemoteMedia: () => {},
    onUserOffline: () => {},
    onTokenExpiring: () => {},
    onDisconnected: () => {},
    onMicrophoneChange: vi.fn(),
  };
  const openServer = vi.fn(() => socket);
  const joined = new PageVoiceEngine({ open: openServer }, 'wss://voice.example').joinChannel(
    { appId: 'app', channelId: 'c1', token: 'old' },
    events,
    new AbortController().signal,
  );
  // The engine opens the microphone before the server and attaches its listeners right after
  // opening the socket. An event emitted earlier would be lost.
  const reached = expect.poll(() => openServer.mock.calls.length).toBe(1);
  return {
    joined,
    reached,
    received,
    closed,
    events,
    tracks: streams.map((one) => one.getAudioTracks()[0]!),
  };
}

test('a call that cannot be joined does not keep the microphone', async () => {
  const { joined, reached, closed, tracks } = join();
  await reached;
  closed.emit({ code: 1008, reason: 'the token is too old' });
  await expect(joined).rejects.toThrow('the token is too old');
  expect(tracks[0]!.readyState).toBe('ended');
});

test('who is muted stays muted when another microphone takes over', async () => {
  const { joined, reached, received, events, tracks } = join();
  await reached;
  // User 2 has no `media`, so the engine creates a peer connection, whose sender later receives
  // the new track.
  received.emit(JSON.stringify({ joined: [{ id: 2 }] }));
  const channel = await joined;
  await channel.enableLocalAudio(false);
  const heard: unknown[] = [];
  const replace = vi.spyOn(RTCRtpSender.prototype, 'replaceTrack').mockImplementation(async (track) => {
    // Notes `enabled` at the moment of the swap: muting the track only afterwards would let some
    // sound through, and a later check would miss that.
    heard.push([track, track?.enabled]);
  });
  onTestFinished(() => replace.mockRestore());
  tracks[0]!.dispatchEvent(new Event('ended')); // it was unplugged
  await expect.poll(() => events.onMicrophoneChange.mock.calls).toEqual([[true]]);
  expect(heard).toEqual([[tracks[1], false]]);
  await channel.leaveChannel();
});
