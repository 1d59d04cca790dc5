/*
 * Starts a sandbox and asks it for prices through the client's own request class, before and after
 * buying one clip, to see the offer for the whole series disappear.
 */
import { expect, test } from 'vitest';
import { Scope } from '#core/scope.ts';
import { SeriesViewerRequests } from '#screens/series/series_requests.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { openSandboxGateway } from '#testing/sandbox_gateway.ts';
import { startSandbox } from '../start_sandbox.ts';

test('a whole series is for sale only while its locked clips cost more one by one', async () => {
  const sandbox = releaseAfterTest(await startSandbox());
  const { accounts, series } = sandbox.world;
  const { person } = accounts.find('13800000001')!;
  person.level = 12; // members pay for no clips
  const one = series.all.find(({ limitedIsOver, clips }) => limitedIsOver && clips.length === 5)!;
  const gateway = openSandboxGateway(releaseAfterTest(new Scope()), sandbox, person);
  const requests = new SeriesViewerRequests(gateway, one.id);
  const prices = async () => {
    // Asks about the fifth clip while the third is the one bought, so the price of a single clip
    // is expected to stay the same.
    const { clipPrice, wholePrice } = await requests.clip(one.clips[4]!.id);
    return [clipPrice, wholePrice];
  };
  // Three locked clips at 60 cost 180, more than the 120 for the whole. After one purchase two
  // remain, and their 120 equals the whole price, so the offer is null.
  expect(await prices(), 'three clips are locked').toEqual([60, 120]);
  await requests.buy(one.clips[2]!.id);
  expect(await prices(), 'two clips are locked').toEqual([60, null]);
});
