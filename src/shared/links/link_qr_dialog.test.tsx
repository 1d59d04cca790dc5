/*
 * Renders the dialog and drives it through its buttons, first alone with a mock clipboard and then
 * opened by `ExternalLinks` on a layer stack. Results arrive after promises and an import on
 * demand, so the checks poll.
 */
import { expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { Platform } from '#platform/platform.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { texts } from '../texts.ts';
import { ExternalLinks } from './external_links.tsx';
import { LinkQrDialog } from './link_qr_dialog.tsx';

// The failing write is a function, so its promise is rejected only on the click and not while the
// table is built.
test.each([
  ['closes once the link is copied', async () => {}, 1],
  ['stays when it cannot be copied', () => Promise.reject(new Error('没有权限')), 0],
])('%s', async (_, write, closed) => {
  const clipboard = { write: vi.fn(write) };
  const holders = releaseAfterTest(new HolderScope()).lend(Platform, { clipboard } as never);
  const onClose = vi.fn();
  const link = new URL(`https://a.example/pay?order=${'7'.repeat(400)}`);
  const layers = releaseAfterTest(new LayerStack());
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>
        <LinkQrDialog link={link} onClose={onClose} onOpen={() => {}} />
      </LayerHost>
    </HolderProvider>,
  );
  // The path is empty until the code is drawn. Each dark square then adds a piece such as `M0
  // 0h1v1h-1z`.
  const squares = () => view.element().querySelector('svg path')?.getAttribute('d');
  await expect.poll(squares, { timeout: 10_000 }).toContain('h1v1'); // its library comes first
  await view.getByRole('button', { name: '复制链接' }).click();
  await expect.poll(() => clipboard.write.mock.calls).toEqual([[link.href]]);
  await expect.poll(() => onClose.mock.calls.length).toBe(closed);
  if (!closed) await expect.element(view.getByText('没有权限')).toBeVisible();
});

test('a link that has not opened stays in sight when somebody taps on where its button was', async () => {
  // The launcher refuses, so the dialog comes without the wait for the application to leave, and
  // the lifecycle state is not read.
  const platform = {
    launcher: { open: async () => false },
    lifecycle: { state: new ValueHolder('resumed' as const) },
  };
  const facts = { persistHandoffFallbackFlag: async () => {} };
  const links = new ExternalLinks({ development: false, ownWebHosts: [] }, platform, facts);
  // The dialog takes `clipboard` from `Platform` while it renders, so one must be lent although
  // nothing is copied here.
  const holders = releaseAfterTest(new HolderScope()).lend(Platform, {} as never);
  const layers = releaseAfterTest(new LayerStack());
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>{null}</LayerHost>
    </HolderProvider>,
  );
  // Not awaited, because the promise settles only after the dialog is closed further down.
  void links.openLinkExternally(new URL('https://pay.example/'), layers);
  await expect.poll(() => layers.top?.kind === 'dialog' && layers.top.entered.value).toBe(true);
  // Hits whatever lies on top at the middle of the screen, 20 pixels above its lower edge. The
  // dialog is opened with `closesByTouch: false`, so a click there must leave it open.
  const below = document.elementFromPoint(innerWidth / 2, innerHeight - 20)!;
  below.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(layers.top?.kind).toBe('dialog');
  await view.getByRole('button', { name: texts.close }).click();
  await expect.poll(() => layers.top?.kind).toBe('page');
});
