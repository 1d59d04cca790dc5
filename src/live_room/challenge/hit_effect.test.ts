import { afterEach, expect, test, vi } from 'vitest';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { HitEffect } from './hit_effect.ts';

afterEach(() => void vi.unstubAllGlobals());

test.each([
  ['plays its movie', false],
  ['does not move anything with reduced motion', true],
])('a hit %s', async (_, reduced) => {
  vi.stubGlobal('matchMedia', () => ({ matches: reduced }));
  const load = vi.fn(() => ({ id: 1, width: 10, height: 10, frameCount: 40, frameRate: 20, release() {} }));
  const effect = releaseAfterTest(
    new HitEffect(
      { baseUrl: async () => 'assets/', downloadFileByAddress: () => Promise.reject(new Error('no sound')) },
      { startDownloadWithDefaultMode: load, releaseMaterialSubscriptions() {} },
    ),
  );
  effect.start();
  await vi.waitFor(() => expect(effect.flash.movie.value).not.toBeNull());
  expect(load).toHaveBeenCalledWith(effect, 'assets/challenge_hit.svga');
  effect.play();
  expect(effect.flash.run.value.startedAt === null).toBe(reduced);
  expect(effect.flash.run.value.frame).toBe(0);
});
