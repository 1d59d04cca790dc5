/*
 * Runs the presenter in a real layer stack with a real queue and checks which dialogs are open
 * after taps, back steps and page changes. Popups enter through the queue, the presenter turns the
 * current one into a dialog, and closing that dialog lets the next one in. Dialogs are recognised
 * by their labels, read straight from the stack. Page pushes by the link opener go to a mock,
 * while the tests push onto the stack directly when they need a page above home.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AppUpdates, readAppUpdateInfo } from '#account/app_updates.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { updateWire } from '#account/wire.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ExternalLinks } from '#shared/links/external_links.tsx';
import { LinkOpener, PageLinkOpener } from '#shared/links/open_link.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { SessionConfigStore } from '#telemetry/session_config_store.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { type HomePopup, HomePopupQueue } from './home_popup_queue.ts';
import { PromptDialogPresenter } from './prompt_dialog_presenter.tsx';
import { texts } from './texts.ts';

const config = { development: false, ownWebHosts: [] };
/**
 * Builds the update popup through the real reader of wire data, so the fields must be keyed by the
 * wire names. Later keys win: a test can add a forced flag or an address.
 */
const update = (more: object = {}): HomePopup => ({
  kind: 'appUpdate',
  info: readAppUpdateInfo({ [updateWire.newer]: true, [updateWire.version]: '2.0.0', ...more }),
});
const notice = (title: string, linkUrl = 'https://a.example/fair'): HomePopup => ({
  kind: 'userNotice',
  notice: { title, linkUrl, imageUrl: 'data:,' },
});
const link: HomePopup = { kind: 'linkNotice', link: 'https://a.example/news' };

/** The home page with only its popups. */
function open(...popups: HomePopup[]) {
  const layers = releaseAfterTest(new LayerStack());
  const push = vi.fn(async () => undefined);
  const queue = new HomePopupQueue();
  // The update check rejects, so the presenter's own request brings no version; update popups come
  // from the test. The link opener gets the mock push but the real layers, which is why its
  // failures can be seen as toasts.
  const holders = releaseAfterTest(new HolderScope())
    .lend(HomePopupQueue, queue)
    .lend(Navigation, { layers } as Navigation)
    .lend(ExternalLinks, new ExternalLinks(config, {} as never, {} as never))
    .lend(LinkOpener, new PageLinkOpener(config, { push, layers }))
    .lend(AppUpdates, { check: () => Promise.reject(new Error('no network')) } as never)
    .lend(SessionConfigStore, { launchCount: Promise.resolve(1) } as never)
    .lend(CurrentUserStore, {} as never);
  layers.reset(() => <PromptDialogPresenter />);
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
  // Added after rendering, through the same queue that the presenter reads.
  for (const popup of popups) queue.add(popup);
  // Labels of the open dialogs from bottom to top, without pages and sheets. An empty array means
  // that no popup is showing.
  const dialogs = () =>
    layers.layers.value.filter(({ kind }) => kind === 'dialog').map(({ options }) => options.label);
  return { layers, queue, push, dialogs };
}

const tapButton = (name: string) => page.getByRole('dialog').getByRole('button', { name }).click();

/**
 * Taps a point of the screen, whatever lies there. Waiting for the barrier's class matters: a tap
 * sent too early would be ignored, and the test would then wait for a closing that never comes.
 */
async function tapAt(x: number, y: number) {
  const there = () => document.elementFromPoint(x, y)!;
  await expect.poll(() => there().className).toBe('layer-barrier'); // a popup takes no taps at first
  await page.elementLocator(there()).click({ position: { x, y } });
}
const tapBeside = () => tapAt(20, 60);

test('each popup is followed by the next, however it is closed', async () => {
  // The expected order differs from the order of adding: after the update come the notices, the
  // one added last first, and the link notice comes at the end even though it was added before
  // both.
  const { layers, dialogs } = open(update(), link, notice('灯会'), notice('集市'));
  await expect.poll(dialogs).toEqual(['发现新版本 v2.0.0']);
  await tapButton('以后再说');
  await expect.poll(dialogs).toEqual(['集市']);
  // Closes the dialog by going back instead of by a tap, so the queue must learn of it from the
  // layer's result.
  layers.back();
  await expect.poll(dialogs).toEqual(['灯会']);
  await tapBeside();
  await expect.poll(dialogs).toEqual([texts.noticeText]);
  await tapAt(214, 360); // its picture is no button
  await expect.poll(dialogs).toEqual([]);
});

test('a tap beside the notice of a new version closes it, unless the person must update', async () => {
  const { dialogs, queue } = open(update());
  await expect.poll(dialogs).toHaveLength(1);
  await tapBeside();
  await expect.poll(dialogs).toEqual([]);
  // The forced flag changes what the barrier does: the same tap that closed the first notice must
  // leave this one open.
  queue.add(update({ [updateWire.forced]: true, [updateWire.url]: 'https://a.example/app' }));
  await expect.poll(dialogs).toHaveLength(1);
  await tapBeside();
  expect(dialogs()).toHaveLength(1);
});

// Each row gives a name, the popup, the label of its opening button and whether that button leads
// to a page. The failing links cover a script address, an empty one and one without a scheme.
test.each<[string, HomePopup, string, boolean]>([
  ['a notice', notice('灯会'), '灯会', true],
  ['a notice with a link that nothing may open', notice('灯会', 'javascript:alert(1)'), '灯会', false],
  ['a notice without a link', notice('灯会', ''), '灯会', false],
  ['an invitation', link, texts.openNotice, true],
  ['an invitation with a broken link', { ...link, link: 'news' }, texts.openNotice, false],
])('%s opens its page, or stays and can be closed', async (_, popup, button, opens) => {
  const { layers, push, dialogs } = open(popup);
  await tapButton(button);
  // A link that cannot be opened must not use up the popup: a toast appears, the dialog stays, and
  // the person closes it by its own button.
  if (!opens) {
    expect(layers.toasts.current.value).toBeDefined();
    expect(dialogs()).toHaveLength(1);
    await tapButton(texts.close);
  }
  await expect.poll(dialogs).toEqual([]);
  expect(push).toHaveBeenCalledTimes(opens ? 1 : 0);
});

test('a popup waits until the sheet that the person has opened is closed', async () => {
  const { layers, queue, dialogs } = open();
  const sheet = layers.open('sheet', () => '进入直播间');
  queue.add(link);
  await expect.element(page.getByText('进入直播间')).toBeVisible();
  // The sheet is already visible here, so the empty list shows that the popup is waiting behind
  // it.
  expect(dialogs()).toEqual([]);
  sheet.close();
  await expect.poll(dialogs).toEqual([texts.noticeText]);
});

test('the next popup waits until the person returns to the home page', async () => {
  const first = notice('灯会');
  const { layers, queue, dialogs } = open(first, link);
  await expect.poll(dialogs).toEqual(['灯会']);
  const kinds = () => layers.layers.value.map(({ kind }) => kind);
  void layers.push(() => 'a page');
  // A page pushed later lies above the dialog without closing it, so the popup is still there when
  // the person comes back.
  expect(kinds()).toEqual(['page', 'dialog', 'page']);
  queue.close(first);
  // Closing the first popup in the queue removes its dialog from under the page. The second is now
  // current but may not open, since the home page is still covered.
  expect(kinds()).toEqual(['page', 'page']);
  layers.back();
  // Checked without polling: the waiting popup opens in the same step in which the page goes.
  expect(dialogs()).toEqual([texts.noticeText]);
});
