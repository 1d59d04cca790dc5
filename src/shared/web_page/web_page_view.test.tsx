/*
 * Opens web sheets with a real iframe and checks their height, their Back handling, the frame's
 * rights and the loading of a failed page. `openSheet` builds the holders and the layers, and
 * returns `say`, which lets the framed page send messages to the application.
 */
import { expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { HttpError, type HttpRequest } from '#platform/platform.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { ExternalLinks } from '../links/external_links.tsx';
import { LinkOpener, PageLinkOpener } from '../links/open_link.ts';
import { WebPageServices } from './web_page_services.ts';
import { openWebSheet } from './web_sheet.tsx';

/** An empty page on the test's own host, which the test controls. */
const address = new URL('/src/ui_kit/frame/theme.ts', location.href);
/**
 * The test's own host counts as an own one, otherwise `WebPage` would drop the messages from the
 * frame by their origin.
 */
const config = { development: true, ownWebHosts: [location.host] };

/**
 * By default a request never settles, so the search for a problem stays open and the frame is not
 * replaced by an error view.
 */
async function openSheet(send: (request: HttpRequest) => Promise<never> = () => new Promise(() => {})) {
  const layers = releaseAfterTest(new LayerStack());
  const client = { clientInfo: () => '', deviceId: () => '' };
  const holders = releaseAfterTest(new HolderScope())
    .lend(WebPageServices, new WebPageServices(config, new FakeSession(), client, { send }))
    .lend(LinkOpener, new PageLinkOpener(config, { push: async () => undefined, layers }))
    .lend(ExternalLinks, {} as never);
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
  const closed = openWebSheet(layers, { address });
  const frame = () => view.getByTitle('网页').element() as HTMLIFrameElement;
  // The call is evaluated inside the frame so that the event's `source` is the frame's window.
  // Sent directly from the test, it would carry the test's window and be ignored. The message must
  // not contain a single quote.
  const say = (message: string) => {
    const page = frame().contentWindow as Window & typeof globalThis;
    page.eval(`parent.postMessage('${message}', '*')`);
  };
  return { view, layers, closed, frame, say };
}

test('a sheet is no taller than its page, and Back first closes what is open in the page', async () => {
  const { view, layers, closed, frame, say } = await openSheet();
  await expect.element(view.getByTitle('网页')).toBeInTheDocument();
  await new Promise((resolve) => frame().addEventListener('load', resolve));
  const height = () => frame().getBoundingClientRect().height;
  // Without a reported height the sheet takes its maximum, 0.75 of 926, which is 694.5. A reported
  // 300 is below that and is used as it is, while 3000 is cut to the maximum.
  expect(height()).toBeCloseTo(926 * 0.75, 0);
  say('height::300');
  await expect.poll(height).toBe(300);
  say('height::3000');
  await expect.poll(height).toBeCloseTo(926 * 0.75, 0);

  const questions = ['first', 'second'];
  say('title::');
  await expect.poll(() => layers.top?.closesWithoutAsking).toBe(false);
  frame().contentWindow?.addEventListener('message', ({ data }) => {
    if (data === 'stepBack::') say(`steppedBack::${questions.pop() ? 1 : 0}`);
  });
  // Each press queues its own resolver, and the answers settle them oldest first. Both answers are
  // 1, so the questions run out while the sheet stays open.
  await Promise.all([layers.back(), layers.back()]); // the second press comes before the page has answered
  expect([questions, layers.depth.value]).toEqual([[], 1]);
  // With no question left the page answers 0, so this press closes the sheet.
  await layers.back();
  await closed;
});

test('a web page cannot put itself in place of the application', async () => {
  const { view, frame } = await openSheet();
  await expect.element(view.getByTitle('网页')).toBeInTheDocument();
  const rights = [...frame().sandbox];
  expect(rights).toContain('allow-scripts');
  // The prefix also covers the variants of this right, such as the one that needs a click.
  expect(rights.filter((right) => right.startsWith('allow-top-navigation'))).toEqual([]);
});

test('Back also closes a page that no longer answers', async () => {
  const { view, layers, closed, frame, say } = await openSheet();
  await expect.element(view.getByTitle('网页')).toBeInTheDocument();
  await new Promise((resolve) => frame().addEventListener('load', resolve));
  say('height::300');
  await expect.poll(() => layers.top?.closesWithoutAsking).toBe(false);
  // Nothing in the frame listens for `stepBack`, so the sheet closes only when the wait of 1000 ms
  // resolves to false.
  layers.back();
  await closed;
});

test('an unreachable page can be loaded again', async () => {
  const send = vi.fn(async () => {
    throw new HttpError('unreachable', false, '');
  });
  const { view } = await openSheet(send);
  await view.getByRole('button', { name: '重新加载' }).click();
  // One call comes from the start and one from the retry. The retry clears the problem first, so
  // the text below returns only through the second failure.
  await expect.poll(() => send.mock.calls.length).toBe(2);
  await expect.element(view.getByText('网页打不开')).toBeVisible();
});
