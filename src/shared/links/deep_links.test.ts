/*
 * Runs `DeepLinks` against two mocks, one for pages pushed in the application and one for the
 * phone's browser, and checks which of them a link reaches. Each test calls `started` for fresh
 * mocks, so recorded calls do not carry over.
 */
import { expect, test, vi } from 'vitest';
import { RouteName } from '#data/route_name.ts';
import { type DeepLinkHookResult, DeepLinks } from './deep_links.ts';

function started() {
  const push = vi.fn(async () => undefined);
  const outside = vi.fn(async () => {});
  return { push, outside, links: new DeepLinks({ push }, outside) };
}

test.each([
  ['live://room?id=7', [RouteName.liveRoom, { roomId: '7' }]],
  ['page://profile?userId=10002', [RouteName.userProfile, { userId: '10002' }]],
  ['page://topUp', [RouteName.topUp, {}]],
])('%s opens its page', async (link, page) => {
  const { push, links } = started();
  await links.openDeepLink(link);
  expect(push.mock.calls).toEqual([page]);
});

test.each(['https://a.example/', 'live://rooms?id=7', '你好'])('%s opens nothing', async (link) => {
  const { push, outside, links } = started();
  await links.openDeepLink(link);
  expect([push.mock.calls, outside.mock.calls]).toEqual([[], []]);
});

test('a link without a required parameter fails', async () => {
  await expect(started().links.openDeepLink('live://room')).rejects.toMatchObject({
    kind: 'missingParameter',
    message: '这个链接不完整，打不开',
  });
});

test('an outside link opens in the phone’s browser', async () => {
  const { push, outside, links } = started();
  await links.openDeepLink(`outside://?url=${encodeURIComponent('https://a.example/x?y=1&z')}`);
  expect(outside).toHaveBeenCalledWith(new URL('https://a.example/x?y=1&z'));
  expect(push).not.toHaveBeenCalled();
});

test.each<[DeepLinkHookResult, number]>([
  ['handled', 0],
  ['open', 1],
])('a hook decides first: "%s"', async (answer, pages) => {
  const { push, links } = started();
  const hook = vi.fn(() => answer);
  await links.openDeepLink('live://room?id=7', hook);
  // The hook gets the same route and arguments that `push` would, and only the answer `'handled'`
  // keeps the page from opening.
  expect(hook).toHaveBeenCalledWith(RouteName.liveRoom, { roomId: '7' });
  expect(push).toHaveBeenCalledTimes(pages);
});
