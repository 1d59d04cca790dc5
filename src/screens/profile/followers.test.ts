import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accountRequests as wire } from '#account/wire.ts';
import { profileWire } from '#data/people/wire.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway, refusal } from '#testing/fake_gateway.ts';
import { Followers, MAX_FOLLOWERS } from './followers.ts';

let gateway: FakeGateway;
let followers: Followers;
let refused: Error | undefined;
let blocked: string[];
const markStale = vi.fn();

/**
 * The answer claims that more follows by giving a next position, which Followers has to ignore in
 * favour of the end of the list.
 */
const page = (count: number) => ({
  [pageWire.next]: count,
  [pageWire.items]: Array.from({ length: count }, (_, at) => ({ [profileWire.userId]: String(at) })),
});

beforeEach(() => {
  refused = undefined;
  blocked = [];
  gateway = new FakeGateway({ [wire.followersPath]: page(3) });
  followers = new Followers(
    gateway,
    {
      // Returns a function that takes the loaded people and does nothing with them.
      beginRequest: () => () => {},
      async setUserRelation(userId) {
        if (refused) throw refused;
        blocked.push(userId);
      },
    },
    { markStale },
  );
});
afterEach(() => followers.release());

const shown = () => followers.list.state.value.items.map(({ id }) => id);

test('says when there may be more followers than it shows, and loads no more', async () => {
  await followers.list.refresh();
  // Three people are fewer than the cap of 66, so the list is known to be complete.
  expect(followers.capReached.value).toBe(false);
  gateway.answer(wire.followersPath, page(MAX_FOLLOWERS));
  await followers.list.refresh();
  await followers.list.loadMore();
  expect([followers.capReached.value, shown().length]).toEqual([true, MAX_FOLLOWERS]);
  // One call for each refresh; loadMore added none.
  expect(gateway.calls).toHaveLength(2);
});

test('a second tap on the same person blocks them', async () => {
  await followers.list.refresh();
  const [first, second] = followers.list.state.value.items;
  await followers.block(first!);
  await followers.block(second!);
  // A tap on another person only moves the expanded button, so nobody is blocked yet.
  expect([followers.expanded.value, blocked]).toEqual([second!.id, []]);
  refused = refusal(500);
  await expect(followers.block(second!)).rejects.toThrow();
  // The button collapses before the request is sent, so it is closed after a refusal too, and the
  // list is unchanged.
  expect([followers.expanded.value, shown()]).toEqual([null, ['0', '1', '2']]);
  refused = undefined;
  // The refusal left the button collapsed, so this tap only expands it again.
  await followers.block(second!);
  // The refresh has already marked the account stale, so that call is cleared to leave only the
  // one from blocking.
  markStale.mockClear();
  expect(await followers.block(second!)).toBe(true);
  expect([blocked, shown()]).toEqual([['1'], ['0', '2']]);
  expect(markStale, 'the account has the number of followers').toHaveBeenCalled();
});
