/*
 * Drives `Navigation` without rendering anything and reads the outcome from its layer stack,
 * mostly as the list of location paths from the first page to the top one. `started` opens the
 * first page, since a test's pushes need one below them. Covered are results, replacing, the rules
 * for live rooms and call requests, redirects to the sign-in page, and routes that are missing or
 * fail to load.
 */
import { expect, test, vi } from 'vitest';
import { RouteName } from '#data/route_name.ts';
import { Navigation, type RouteTable } from './navigation.ts';

const screen = async () => () => null;
const seen = vi.fn((args: unknown) => ({ label: JSON.stringify(args) }));
/**
 * The wallet route is left out on purpose for the test of a missing page. The identity of a call
 * request contains its arguments, so only requests with equal arguments count as the same page.
 */
const table: RouteTable = {
  home: { screen },
  signIn: { screen },
  otherSignIn: { screen, under: RouteName.signIn },
  webPage: { screen },
  chat: { screen },
  imageCrop: { screen, page: seen },
  liveRoom: { screen },
  callRequest: { screen, page: (args) => ({ identity: `call ${JSON.stringify(args)}` }) },
};

function started(redirect?: (wanted: RouteName) => RouteName) {
  const navigation = new Navigation(table, redirect);
  navigation.goToFirstRoute();
  // A function, so that each call reads the stack as it is at that moment.
  const locations = () => navigation.layers.layers.value.map(({ options }) => options.location);
  return { navigation, locations };
}

test('a page gets the same argument objects, and returns its result', async () => {
  const { navigation, locations } = started();
  // A `File` would not survive being written into an address, so the page has to receive this very
  // object.
  const args = { file: new File([], '1.png'), ratio: 1 };
  const result: Promise<number | undefined> = navigation.push(RouteName.imageCrop, args);
  expect(seen.mock.lastCall?.[0]).toBe(args);
  expect(locations()).toEqual(['/', '/image_crop']);
  navigation.layers.popRouteWithResult(7);
  expect(await result).toBe(7);
});

// Rooms are matched by location, which holds no room id. The stack goes from home, room, chat to
// home, chat, room, and the first push resolves to undefined because its page was closed without a
// result.
test('a live room closes the live rooms below it', async () => {
  const { navigation, locations } = started();
  const first = navigation.push(RouteName.liveRoom, { roomId: '7' });
  void navigation.push(RouteName.chat, { peerId: '7' });
  void navigation.push(RouteName.liveRoom, { roomId: '7' });
  expect(locations()).toEqual(['/', '/chat', '/live_room']);
  expect(await first).toBeUndefined();
});

test('replacing a page keeps the number of pages', () => {
  const { navigation, locations } = started();
  void navigation.push(RouteName.chat, { peerId: '7' });
  void navigation.replace(RouteName.otherSignIn);
  expect(locations()).toEqual(['/', '/sign_in/other']);
  expect(navigation.location.value).toBe('/sign_in/other');
});

// The second push finds the same identity on top and returns that page's result, which leaves
// home, call 1 and call 2.
test('the same call request opens once, another one opens over it', () => {
  const { navigation, locations } = started();
  for (const calleeId of [1, 1, 2]) void navigation.push(RouteName.callRequest, { calleeId });
  expect(locations().length).toBe(3);
});

test('without a sign-in every route leads to the sign-in page', () => {
  let signedIn = false;
  const open: RouteName[] = [RouteName.otherSignIn, RouteName.webPage, RouteName.signIn];
  const { navigation, locations } = started((wanted) =>
    signedIn || open.includes(wanted) ? wanted : RouteName.signIn,
  );
  const [signIn] = navigation.layers.layers.value;
  void navigation.push(RouteName.webPage, { address: new URL('https://a.example') });
  expect(locations()).toEqual(['/sign_in', '/web']);
  // Chat is redirected, which resets the stack. The first layer already has the sign-in location,
  // so it is kept and only the web page above it goes.
  void navigation.push(RouteName.chat, { peerId: '7' });
  expect(navigation.layers.layers.value).toEqual([signIn]);
  signedIn = true;
  navigation.goToFirstRoute();
  expect(locations()).toEqual(['/']);
});

test('a route without a page is refused and closes nothing', () => {
  const { navigation, locations } = started();
  // The missing entry throws while the arguments for the stack's `replace` are still being
  // computed, so the stack is never touched.
  expect(() => navigation.replace(RouteName.wallet)).toThrow('wallet');
  expect(locations()).toEqual(['/']);
});

test('a page can be opened after its preload has failed', async () => {
  const fails = async () => {
    throw new TypeError('no network');
  };
  const navigation = new Navigation({ signIn: { screen: fails } }, () => RouteName.signIn);
  // Resolves although the loader throws, because `prepare` swallows the failure.
  await navigation.prepare(RouteName.signIn);
  navigation.goToFirstRoute();
  expect(navigation.location.value).toBe('/sign_in');
});
