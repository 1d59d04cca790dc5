import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { RouteName } from '#data/route_name.ts';
import { Platform } from '#platform/platform.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LazyPage } from './lazy_page.tsx';
import { Navigation, type RouteEntry } from './navigation.ts';

const home = { screen: async () => () => '首页' };
const help = { screen: async () => (args: unknown) => JSON.stringify(args) };
const write = vi.fn(async () => {});
// The error boundary of `LazyPage` calls `reportError`, which in a browser raises a global error
// event that Vitest would count as an unhandled error.
beforeEach(() => void vi.stubGlobal('reportError', vi.fn()));
afterEach(() => void vi.unstubAllGlobals());

/**
 * Waits for home first, so that the chat page opens over a rendered page. The push is not awaited,
 * because its promise settles only when the page closes.
 */
async function opened(screen: RouteEntry['screen']): Promise<void> {
  const navigation = new Navigation({
    home,
    help,
    chat: { screen, page: () => ({ background: 'rgb(1, 2, 3)' }) },
  });
  show(navigation);
  await expect.element(page.getByText('首页')).toBeVisible();
  void navigation.push(RouteName.chat, { peerId: '小雨' });
}

function show(navigation: Navigation): void {
  navigation.goToFirstRoute();
  const holders = releaseAfterTest(new HolderScope())
    .lend(Platform, { clipboard: { write } } as Partial<Platform> as Platform)
    .lend(CurrentUserStore, { ready: async () => ({ helpUrl: 'https://a.example/' }) } as never);
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={navigation.layers} />
    </HolderProvider>,
  );
}

test('a page shows only its background until its code has loaded', async () => {
  // The promise's executor runs at once and replaces this placeholder, so `arrive` is the real
  // resolver before the page opens.
  let arrive = (_: (args: unknown) => string) => {};
  const code = new Promise<(args: unknown) => string>((resolve) => {
    arrive = resolve;
  });
  await opened(() => code);
  await expect.poll(() => document.querySelectorAll('.layer')).toHaveLength(2);
  const surface = [...document.querySelectorAll('.layer-surface')].at(-1)!;
  expect(getComputedStyle(surface).backgroundColor).toBe('rgb(1, 2, 3)');
  // The content above the background is still fully transparent: the spinner must not show yet.
  expect(getComputedStyle(surface.firstElementChild!).opacity).toBe('0');
  arrive((args) => JSON.stringify(args));
  await expect.element(page.getByText('{"peerId":"小雨"}')).toBeVisible();
});

/**
 * Counts down over its calls: `failing(1)` throws on the first call and then succeeds,
 * `failing(0)` succeeds from the start.
 */
function failing(times: number) {
  return () => {
    if (times-- > 0) throw new TypeError('name: missing');
  };
}

// Loading has to fail twice because both the preload started by the navigation and the page's own
// load can call the screen. In the second row the code loads, but its first rendering throws.
test.each([
  ['code that could not be loaded twice', failing(2), failing(0)],
  ['a page that could not be made', failing(0), failing(1)],
])('%s can be tried again', async (_, load, make) => {
  await opened(async () => {
    load();
    return () => {
      make();
      return '聊天';
    };
  });
  await expect.element(page.getByRole('button', { name: '返回' })).toBeVisible();
  await page.getByRole('button', { name: '重新加载' }).click();
  await expect.element(page.getByText('聊天')).toBeVisible();
});

test('the tabs above an embedded page that failed to load stay usable', async () => {
  const choose = vi.fn();
  // The tab sits at the top edge, where it shares its space with the bar of the failed page.
  const screen = async () => () => (
    <>
      <LazyPage load={() => Promise.reject(new TypeError('no code'))} loaded={() => undefined}>
        {() => null}
      </LazyPage>
      <button type="button" style={{ position: 'absolute', top: 0 }} onClick={choose}>
        推荐
      </button>
    </>
  );
  show(new Navigation({ home: { screen } }));
  await expect.element(page.getByRole('button', { name: '重新加载' })).toBeVisible();
  await page.getByRole('button', { name: '推荐' }).click();
  expect(choose).toHaveBeenCalled();
});

const Broken = () => {
  throw new TypeError('name: missing');
};

// In the first row the navigation's own `LazyPage` catches the error. In the second the inner one
// does, and it was given no `onHelp`, so it must take the one from the context around it.
test.each([
  ['a page', () => <Broken />],
  [
    'a page inside another one',
    () => (
      <LazyPage load={async () => Broken} loaded={() => Broken}>
        {(Page) => <Page />}
      </LazyPage>
    ),
  ],
])('an error of %s can be reported to the help', async (_, screen) => {
  await opened(async () => screen);
  await page.getByRole('button', { name: '复制信息，去找客服帮忙' }).click();
  await expect.element(page.getByText('{"subject":"页面出错"}')).toBeVisible();
  // The copied text is the error's name and message, without a stack.
  expect(write).toHaveBeenCalledWith('TypeError: name: missing');
});
