import { expect, onTestFinished, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { PageVoiceEngine } from './page_voice_engine.ts';
import type { SocketClosed } from './platform.ts';

test('a call that cannot be joined does not keep the microphone', async () => {
  const { stream } = new AudioContext().createMediaStreamDestination();
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream);
  onTestFinished(() => open.mockRestore());
  const [opened, received, closed] = [new Emitter(), new Emitter<string>(), new Emitter<SocketClosed>()];
  const socket = { opened, received, closed, send: () => {}, close: () => {} };
  const events = {
    onFirstRemoteMedia: () => {},
    onUserOffline: () => {},
    onTokenExpiring: () => {},
    onDisconnected: () => {},
    onMicrophoneChange: () => {},
  };
  const joined = new PageVoiceEngine({ open: () => socket }, 'wss://voice.example').joinChannel(
    { appId: 'app', channelId: 'c1', token: 'old' },
    events,
    new AbortController().signal,
  );
  await expect.poll(() => open.mock.calls.length).toBe(1);
  await new Promise((resolve) => setTimeout(resolve));
  closed.emit({ code: 1008, reason: 'the token is too old' });
  await expect(joined).rejects.toThrow('the token is too old');
  expect(stream.getTracks().map(({ readyState }) => readyState)).toEqual(['ended']);
});
