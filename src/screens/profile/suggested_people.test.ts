/*
 * Follows SuggestedPeople through one run of loads: success, failure, repeat, last batch and start
 * over. The fake gateway records the parameters of each request, so the final check can compare
 * all positions at once.
 */
import { expect, test } from 'vitest';
import { accountRequests as wire } from '#account/wire.ts';
import { profileWire } from '#data/people/wire.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { SuggestedPeople } from './suggested_people.ts';

/**
 * Builds an answer in the service's format: page(9, '1', '2') holds two people and says that the
 * next batch starts at 9.
 */
const page = (next: number, ...ids: string[]) => ({
  [pageWire.next]: next,
  [pageWire.items]: ids.map((id) => ({ [profileWire.userId]: id })),
});

test('starts over after the last people, and clears the selection', async () => {
  const gateway = new FakeGateway({ [wire.suggestedPath]: page(9, '1', '2') });
  const suggested = releaseAfterTest(new SuggestedPeople(gateway));
  await suggested.loadUserBatch();
  // Person 2 is chosen, removed and chosen again, which puts 2 behind 1 in the order.
  for (const [id, chosen] of [
    ['2', true],
    ['1', true],
    ['2', false],
    ['2', true],
  ] as const) {
    suggested.choose(id, chosen);
  }
  expect(suggested.chosen.value).toEqual(['1', '2']);

  gateway.answer(wire.suggestedPath, unreachable());
  await suggested.loadUserBatch();
  expect([suggested.batch.value.kind, suggested.chosen.value]).toEqual(['failed', []]);
  gateway.answer(wire.suggestedPath, page(-1, '3'));
  await suggested.loadUserBatch();
  expect(suggested.batch.value).toMatchObject({ people: [{ profile: { id: '3' } }] });
  await suggested.loadUserBatch();
  // The first load asks at 0 and learns 9. The failed load leaves 9 in place, so it is asked for
  // twice; the answer -1 ends the list, and the fourth load is back at 0.
  const positions = gateway.paramsOf(wire.suggestedPath).map((params) => params[pageWire.position]);
  expect(positions).toEqual([0, 9, 9, 0]);
});
