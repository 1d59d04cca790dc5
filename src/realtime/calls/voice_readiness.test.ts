import { expect, test } from 'vitest';
import { ensureVoiceReady, type VoiceSettings } from './voice_readiness.ts';

const never: VoiceSettings['ready'] = (signal) =>
  new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));

test.each<[string, boolean, VoiceSettings['ready'], string | undefined]>([
  ['all is there', true, async () => ({ callAppId: 'app' }), undefined],
  ['the person cannot be heard', false, async () => ({ callAppId: 'app' }), 'notGrantedMicphone'],
  ['the service does not know this application', true, async () => ({ callAppId: null }), 'noAppId'],
  ['the service says nothing in time', true, never, 'noAppId'],
])('checks whether a call may begin: %s', async (_, heard, ready, failure) => {
  const engine = { requestMicrophone: async () => heard };
  const name = await ensureVoiceReady(engine, { ready }, 20).catch((error) => error.name);
  expect(name).toBe(failure);
});
