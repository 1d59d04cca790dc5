/*
 * Renders the consent block, the playback settings and the update notice in a layer host, and
 * checks them through roles, visible texts and toasts. Each test calls start for its own layer
 * stack and holder scope, lends the holders that its view looks up, and then shows the content as
 * the first page. The lending has to come before show, because the views look up their holders
 * when they render. The expected wording is written out literally, so a change in the text table
 * has to be repeated here.
 */
import type { ComponentChildren } from 'preact';
import { expect, test, vi } from 'vitest';
import type { AppUpdateInfo } from '#account/app_updates.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { SettingsProvider } from '#account/settings_provider.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { SettingsStore } from '#data/settings_store.ts';
import { ExternalLinks } from '#shared/links/external_links.tsx';
import { LinkOpener, PageLinkOpener } from '#shared/links/open_link.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { AgreementConfirmBlock } from './agreement_confirm_block.tsx';
import { PlaybackSettingsPage } from './playback_settings_page.tsx';
import { showUpdateNotice } from './update_notice_view.tsx';

/** An application whose first page shows the content. */
function start() {
  // Stack and scope are registered for release, so no layer or holder of one test reaches the
  // next.
  const layers = releaseAfterTest(new LayerStack());
  const holders = releaseAfterTest(new HolderScope());
  return {
    layers,
    holders,
    // Undefined when no toast is showing, which the playback test relies on.
    toast: () => layers.toasts.current.value?.text,
    show(content: ComponentChildren) {
      // reset makes the content the bottom page, so a dialog opened later lies above it and
      // closing that dialog uncovers a layer of kind page.
      layers.reset(() => content);
      return render(
        <HolderProvider scope={holders}>
          <LayerHost layers={layers} />
        </HolderProvider>,
      );
    },
  };
}

/**
 * Prepares the consent block with the given address of the terms; null stands for an account
 * without one.
 */
function startClosing(accountTermsUrl: string | null) {
  const application = start();
  const push = vi.fn(async () => undefined);
  // The real opener runs with a mocked push, so a test can see that the terms were opened without
  // any navigation.
  const links = new PageLinkOpener(
    { development: false, ownWebHosts: [] },
    { push, layers: application.layers },
  );
  application.holders
    .lend(LinkOpener, links)
    .lend(CurrentUserStore, { profile: { peek: () => ({ accountTermsUrl }) } } as never);
  return { ...application, push, onConfirm: vi.fn() };
}

test('the button needs a consent, which can be withdrawn', async () => {
  const { show, onConfirm, push } = startClosing('https://a.example/terms');
  const view = show(<AgreementConfirmBlock onConfirm={onConfirm} />);
  const button = view.getByRole('button', { name: '确认' });
  const line = view.getByText('我已阅读并同意');
  await expect.element(button).toBeDisabled();
  await line.click();
  await expect.element(button).toBeEnabled();
  await line.click();
  await expect.element(button).toBeDisabled();
  // The label is measured because its whole width has to react, not only the words. The click
  // lands 10 pixels inside its right edge, at half its height.
  const { top, bottom, right } = line.element().closest('label')!.getBoundingClientRect();
  await view.click({ position: { x: right - 10, y: (top + bottom) / 2 } }); // beside the words
  await expect.element(button).toBeEnabled();
  // Opening the terms must not take the consent back: the button pressed next still confirms.
  await view.getByRole('button', { name: '《注销须知》' }).click();
  expect(push).toHaveBeenCalledOnce();
  await button.click();
  expect(onConfirm).toHaveBeenCalledOnce();
});

test('nobody can agree to terms that cannot be read', async () => {
  const { show, onConfirm, push, toast } = startClosing(null);
  const view = show(<AgreementConfirmBlock onConfirm={onConfirm} />);
  await view.getByText('我已阅读并同意').click();
  await view.getByRole('button', { name: '《注销须知》' }).click();
  await expect.element(view.getByRole('button', { name: '确认' })).toBeDisabled();
  // Comparing both values at once shows that the toast replaces the navigation: the message is
  // there and push has no calls.
  expect([toast(), push.mock.calls]).toEqual(['注销须知暂时打不开，请稍后再试', []]);
});

// The flag is passed to SettingsProvider as the availability of small windows, and the test name
// takes only the first column.
test.each([
  ['can show small windows', true],
  ['cannot, and says so', false],
])('switches for playback on a device that %s', async (_, available) => {
  const { show, holders, toast } = start();
  const store = new SettingsStore({ load: async () => new Map(), write: async () => {} });
  const settings = releaseAfterTest(new SettingsProvider(store, new RecordedTelemetry(), { available }));
  holders.lend(SettingsProvider, settings);
  const view = show(<PlaybackSettingsPage />);
  const autoplay = view.getByRole('switch', { name: '连接 Wi-Fi 时自动播放视频' });
  await autoplay.click();
  await expect.element(autoplay).not.toBeChecked();
  // The click goes to the words, since a device without small windows has no switch to find. The
  // row still has to react there, with a toast.
  await view.getByText('离开廊灯时小窗播放').click();
  const small = view.getByRole('switch', { name: '离开廊灯时小窗播放' });
  // Counting elements does not fail when there are none, so one comparison serves both cases.
  expect([small.elements().length, toast()]).toEqual(
    available ? [1, undefined] : [0, '这台设备不支持小窗播放'],
  );
});

const next = { newer: true, version: '1.1.0', notes: '更快', url: 'https://a.example', forced: false };

// Columns: the case, the info, the button labels in order, and whether going back closes the
// notice. In the last row the address is not one that ExternalLinks accepts, so even a forced
// update can be put off.
test.each<[string, AppUpdateInfo, string[], boolean]>([
  ['nothing newer', { ...next, newer: false }, ['知道了'], true],
  ['a newer version', next, ['以后再说', '去更新'], true],
  ['a mandatory version', { ...next, forced: true }, ['去更新'], false],
  [
    'a mandatory version without a download address',
    { ...next, forced: true, url: 'javascript:alert(1)' },
    ['以后再说', '去更新'],
    true,
  ],
])('the notice of %s', async (_, info, answers, closes) => {
  const { show, holders, layers } = start();
  // Only accepts is needed from this object, so the other two dependencies are empty.
  const external = new ExternalLinks({ development: false, ownWebHosts: [] }, {} as never, {} as never);
  holders.lend(ExternalLinks, external);
  const view = show('');
  showUpdateNotice(layers, external, info);
  const buttons = view.getByRole('dialog').getByRole('button');
  // The dialog is opened after the first render, so the labels are polled until it has appeared.
  await expect.poll(() => buttons.elements().map(({ textContent }) => textContent)).toEqual(answers);
  layers.back();
  // After a back action that closes the notice, the page below is on top again. A mandatory notice
  // ignores it and stays.
  expect(layers.top?.kind).toBe(closes ? 'page' : 'dialog');
});
