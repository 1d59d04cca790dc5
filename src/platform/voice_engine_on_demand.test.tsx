/*
 * Makes the browser refuse the microphone and checks which state the caller gets.
 */
import { expect, test, vi } from 'vitest';
import { VoiceEngineOnDemand } from './voice_engine_on_demand.ts';

test.each([
  ['NotAllowedError', 'forbidden'],
  ['NotFoundError', 'unusable'], // even if the permission was given before
  ['NotReadableError', 'unusable'],
])('says why nobody would hear the person, before anyone is called: %s', async (name, state) => {
  const load = vi.fn();
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(new DOMException('', name));
  expect(await new VoiceEngineOnDemand(load).requestMicrophone()).toBe(state);
  // A failed microphone request must not load the engine, since no call follows it.
  expect(load).not.toHaveBeenCalled();
});
