import { expect, test } from 'vitest';
import type { ConfigListBundle } from '#data/config_list_bundle.ts';
import type { CurrentUserProfile } from '#data/people/current_user_profile.ts';
import { lostAnswer, refusal, unreachable } from '#testing/fake_gateway.ts';
import { texts } from '../texts.ts';
import { claimCountdownReward } from './offer_claim.ts';

/** Runs the claim and returns the steps taken. */
async function claim(
  offeredGiftId: number | null,
  giftIds: readonly number[],
  { price = 0, failure }: { price?: number; failure?: Error } = {},
): Promise<string> {
  const done: string[] = [];
  await claimCountdownReward(
    {
      sendCommandRequest: async ({ id }, count, _, { combo } = {}) => {
        done.push(`give ${id} x${count}${combo ? ' combo' : ''}`);
        // Thrown after the step is noted, so a failed request still appears in the list as one
        // that was tried.
        if (failure) throw failure;
      },
    },
    { restartCountdown: () => done.push('wait'), endCountdown: () => done.push('wait no more') },
    { ready: async () => ({ offeredGiftId }) as CurrentUserProfile },
    { ready: async () => ({ gifts: giftIds.map((id) => ({ id, price })) }) as unknown as ConfigListBundle },
  ).catch((error) => done.push(error.message));
  return done.join(', ');
}

test('staying in the room earns a gift; one that is missing can be retried', async () => {
  expect(await claim(7, [1, 7])).toBe('wait, give 7 x1');
  expect(await claim(7, [1])).toBe(texts.offerGone);
  expect(await claim(null, [1])).toBe(texts.nothingOffered);
  // A gift with a price is turned down before the countdown restarts, which is why no "wait" comes
  // first.
  expect(await claim(7, [7], { price: 1 })).toBe(texts.nothingOffered);
});

// The countdown ends again only when the gift was certainly not given. With a lost answer it goes
// on running, since trying again could give a second gift.
test.each([
  ['the service refuses', refusal(500, 'no'), 'wait, give 7 x1, wait no more, no'],
  ['the request never left', unreachable(), 'wait, give 7 x1, wait no more, nothing answered'],
  ['the answer is lost: it may have been given', lostAnswer(), 'wait, give 7 x1, no answer came'],
])('the earned gift is kept when giving it failed: %s', async (_, failure, done) => {
  expect(await claim(7, [7], { failure })).toBe(done);
});
