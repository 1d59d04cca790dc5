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
  ['page://profile?userId=10002&from=x', [RouteName.userProfile, { userId: '10002' }]],
  ['page://topUp', [RouteName.topUp, {}]],
  ['page://wallet/coins', [RouteName.topUp, {}]],
])('%s opens its page', async (link, page) => {
  const { push, links } = started();
  await links.openDeepLink(link);
  expect(links.openIfOwn(new URL(link))).toBe(true);
  expect(push.mock.calls).toEqual([page, page]);
});

test.each([
  ['another path, with the parameter or without', 'live://rooms?id=7'],
  ['a longer path', 'live://room/7?id=7'],
  ['another scheme', 'https://room?id=7'],
  ['an outside link without a target', 'outside://?url='],
  ['an outside link to no address', 'outside://?url=here'],
  ['no address at all', '你好'],
])('nothing happens: %s', async (_, link) => {
  const { push, outside, links } = started();
  await links.openDeepLink(link);
  expect(URL.canParse(link) && links.openIfOwn(new URL(link))).toBe(false);
  expect([push.mock.calls, outside.mock.calls]).toEqual([[], []]);
});

test('a link without a required parameter fails', async () => {
  const { links } = started();
  await expect(links.openDeepLink('live://room')).rejects.toMatchObject({ kind: 'missingParameter' });
  expect(() => links.openIfOwn(new URL('page://profile?id=7'))).toThrow('这个链接不完整');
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
  expect(hook).toHaveBeenCalledWith(RouteName.liveRoom, { roomId: '7' });
  expect(push).toHaveBeenCalledTimes(pages);
});
