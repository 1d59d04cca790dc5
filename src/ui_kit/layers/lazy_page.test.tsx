/*
 * Checks in a real browser what a page shows while its code loads, and after loading or rendering
 * fails. `opened` shows the home page first, then pushes a chat page whose `screen` each test
 * supplies.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { RouteName } from '#data/route_name.ts';
import { render } from '#testing/render.tsx';
import { LayerHost } from './layer_host.tsx';
import { Navigation, type RouteEntry } from './navigation.ts';

const home = { screen: async () => () => '首页' };
// `LazyPage` hands rendering errors to this global, which would otherwise raise an error event on
// the window.
beforeEach(() => void vi.stubGlobal('reportError', vi.fn()));
afterEach(() => void vi.unstubAllGlobals());

async function opened(screen: RouteEntry['screen']): Promise<void> {
  const navigation = new Navigation({ home, chat: { screen, page: () => ({ background: 'rgb(1, 2, 3)' }) } });
  navigation.goToFirstRoute();
  render(<LayerHost layers={navigation.layers} />);
  await expect.element(page.getByText('首页')).toBeVisible();
  void navigation.push(RouteName.chat, { name: '小雨' });
}

test('a page shows its background until its code is here, and nothing else', async () => {
  let arrive = (_: (args: unknown) => string) => {};
  const code = new Promise<(args: unknown) => string>((resolve) => {
    // The promise runs this function at once, so `arrive` is the real resolver before the page
    // opens.
    arrive = resolve;
  });
  await opened(() => code);
  await vi.waitFor(() => expect(document.querySelectorAll('.layer')).toHaveLength(2));
  const surface = [...document.querySelectorAll('.layer-surface')].at(-1)!;
  expect(getComputedStyle(surface).backgroundColor).toBe('rgb(1, 2, 3)');
  expect(getComputedStyle(surface.firstElementChild!).opacity).toBe('0');
  // Printing the arguments as text shows that they reach the loaded view.
  arrive((args) => JSON.stringify(args));
  await expect.element(page.getByText('{"name":"小雨"}')).toBeVisible();
});

function failing(times: number) {
  return () => {
    // The count is kept between calls: `failing(1)` throws once and then passes, `failing(0)`
    // never throws.
    if (times-- > 0) throw new TypeError('name: missing');
  };
}

test.each([
  ['code that could not be loaded twice', failing(2), failing(0)],
  ['a page that could not be made', failing(0), failing(1)],
])('%s can be tried again', async (_, load, make) => {
  await opened(async () => {
    load();
    return () => {
      // Throws during rendering, after the code has loaded, so the error boundary has to catch it.
      make();
      return '聊天';
    };
  });
  await expect.element(page.getByRole('button', { name: '返回' })).toBeVisible();
  await page.getByRole('button', { name: '重新加载' }).click();
  await expect.element(page.getByText('聊天')).toBeVisible();
});
