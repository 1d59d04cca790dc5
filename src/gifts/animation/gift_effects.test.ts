/*
 * Checks the order in which gift effects play when the person and somebody else both give many
 * equal gifts. Each gift is looked up in a stubbed catalogue and queued, then the test ends the
 * entries one by one and notes whose effect was current.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { readConfigListBundle } from '#data/config_list_bundle.ts';
import { EffectKind, readEffect } from '#data/media_ref.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { newGift } from '#testing/gifts.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { GiftEffects } from './gift_effects.ts';

afterEach(() => vi.unstubAllGlobals());

test('many equal gifts play three times, and the own ones come before those of others', async () => {
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  const effect = readEffect('https://media.example/a.webp', EffectKind.picture.code);
  const catalogue = { ...readConfigListBundle({}), gifts: [newGift({ effect })] };
  const effects = releaseAfterTest(new GiftEffects({ ready: async () => catalogue }, 'me'));
  const give = (id: string) => effects.showGift({ giftId: 1, giftCount: 99, sender: newUserProfile({ id }) });
  // Awaited first, so this effect is already current when the own gift arrives.
  await give('other');
  await give('me');

  const played: boolean[] = [];
  for (; effects.queue.current.peek(); effects.queue.entryFinished()) played.push(effects.showsOwn.peek());
  // The 99 gifts are cut to 3 plays each. The running foreign play is not interrupted; the three
  // own ones follow, then the two foreign ones left.
  expect(played).toEqual([false, true, true, true, false, false]);
});
