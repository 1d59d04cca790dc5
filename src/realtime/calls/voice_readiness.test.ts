/*
 * Runs ensureVoiceReady against pairs of a microphone state and a settings answer, and compares
 * the name of the thrown error with the expected one.
 */
import { expect, test } from 'vitest';
import type { MicrophoneState } from '#platform/platform.ts';
import { ensureVoiceReady, type VoiceSettings } from './voice_readiness.ts';

/**
 * Settles only when the signal aborts, so the last case ends through the timeout that
 * ensureVoiceReady sets itself.
 */
const never: VoiceSettings['ready'] = (signal) =>
  new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));

test.each<[string, MicrophoneState, VoiceSettings['ready'], string | undefined]>([
  ['all is there', 'ready', async () => ({ callAppId: 'app' }), undefined],
  ['the person refuses to be heard', 'forbidden', async () => ({ callAppId: 'app' }), 'notGrantedMicphone'],
  ['there is no microphone', 'unusable', async () => ({ callAppId: 'app' }), 'noMicrophone'],
  ['the service does not know this application', 'ready', async () => ({ callAppId: null }), 'noAppId'],
  ['the service says nothing in time', 'ready', never, 'noAppId'],
])('checks whether a call may begin: %s', async (_, microphone, ready, failure) => {
  const engine = { requestMicrophone: async () => microphone };
  // Success resolves to undefined, the value the first row expects. The 20 ms replace the default
  // of 3 seconds.
  const name = await ensureVoiceReady(engine, { ready }, 20).catch((error) => error.name);
  expect(name).toBe(failure);
});
