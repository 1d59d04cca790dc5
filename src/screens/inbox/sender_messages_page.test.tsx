/*
 * Drives the real SenderMessagesPage against a fake gateway, with the inbox store and the link
 * opener replaced by mocks that record their calls. The tests change the gateway's answer while
 * the page is shown, then cause another load by pulling down or by raising the networkReturns
 * counter. What they check is the visible text, the recorded calls and the measured picture sizes.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { InboxStore } from '#account/lists/inbox_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { Gateway } from '#net/gateway.ts';
import { pageWire } from '#net/request_page.ts';
import { LinkOpener } from '#shared/links/open_link.ts';
import { drag } from '#testing/drag.ts';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { NetworkReturns } from '#ui_kit/hooks/use_fresh.ts';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { SenderMessagesPage } from './sender_messages_page.tsx';
import { senderMessageWire as wire } from './wire.ts';

/**
 * Items are numbered from 1 by their place; an id in the item itself wins, because it is spread
 * last. The default next of -1 goes with a list that has no further page.
 */
const page = (items: object[], next = -1) => ({
  [pageWire.items]: items.map((item, number) => ({ [wire.id]: number + 1, ...item })),
  [pageWire.next]: next,
});

/**
 * Takes either a page or unreachable() as the first answer. The handles it returns let a test
 * replace that answer and raise networkReturns after the page is up.
 */
function show(answer: unknown) {
  const gateway = new FakeGateway({ [wire.path]: answer });
  const layers = releaseAfterTest(new LayerStack());
  const clearUnreadFor = vi.fn();
  const openLink = vi.fn();
  // The real page looks its dependencies up in this scope. The stubs have just the one method that
  // is used, hence the casts.
  const holders = releaseAfterTest(new HolderScope())
    .lend(Gateway, gateway)
    .lend(InboxStore, { clearUnreadFor } as never)
    .lend(LinkOpener, { open: (link: string) => openLink(link) } as never);
  layers.reset(() => <SenderMessagesPage senderId={7} title="活动中心" iconUrl={null} />);
  const networkReturns = new ValueHolder(0);
  const view = render(
    <NetworkReturns.Provider value={networkReturns}>
      <HolderProvider scope={holders}>
        <LayerHost layers={layers} />
      </HolderProvider>
    </NetworkReturns.Provider>,
  );
  return { view, gateway, networkReturns, clearUnreadFor, openLink };
}

/**
 * A pull of 160 px straight down, then released.
 */
const pullDown = async () => (await drag({ x: 200, y: 300 }, { x: 200, y: 460 })).lift();

test('can be refreshed while it is empty; loaded messages count as read', async () => {
  const { view, gateway, clearUnreadFor } = show(unreachable());
  await expect.element(view.getByRole('button', { name: '重新加载' })).toBeVisible();
  // The first load has failed at this point, so nothing may have been marked as read.
  expect(clearUnreadFor).not.toHaveBeenCalled();
  gateway.answer(wire.path, page([{ [wire.kind]: 1, [wire.text]: '今晚见' }]));
  await pullDown();
  await expect.element(view.getByText('今晚见')).toBeVisible();
  expect(clearUnreadFor.mock.calls).toEqual([[7]]);
  await expect.element(view.getByText('已刷新')).not.toBeVisible();
  // With a message loaded, SenderMessages offers no refresh, so the same pull must send no
  // request.
  const asked = gateway.calls.length;
  await pullDown();
  expect(gateway.calls.length).toBe(asked);
});

test('notices load when the network returns, and new ones come with a later look', async () => {
  const { view, gateway, networkReturns } = show(unreachable());
  await expect.element(view.getByRole('button', { name: '重新加载' })).toBeVisible();
  const notice = (text: string) => ({ [wire.kind]: 1, [wire.text]: text });
  gateway.answer(wire.path, page([notice('今晚见')]));
  networkReturns.value++;
  await expect.element(view.getByText('今晚见')).toBeVisible();
  gateway.answer(wire.path, page([{ ...notice('改到明晚'), [wire.id]: 2 }, notice('今晚见')]));
  const now = performance.now();
  // The list counts as fresh for 30 seconds; a clock 40 seconds ahead makes it stale without
  // waiting. The current time is read before the spy replaces the function.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now + 40_000);
  onTestFinished(() => clock.mockRestore());
  networkReturns.value++;
  await expect.element(view.getByText('改到明晚')).toBeVisible();
});

test('pictures keep their aspect ratio, and cards open their pages', async () => {
  const picture = (width: number, height: number) => ({
    [wire.kind]: 3,
    [wire.url]: 'https://a.invalid/1.webp',
    [wire.width]: width,
    [wire.height]: height,
  });
  const card = { [wire.kind]: 2, [wire.title]: '灯会', [wire.link]: 'https://a.example/fair' };
  const { view, openLink } = show(page([card, picture(360, 720), picture(1080, 540), picture(0, 540)]));
  await view.getByText('灯会').click();
  expect(openLink.mock.calls).toEqual([['https://a.example/fair']]);
  const sizes = () =>
    [...document.querySelectorAll('.media')].map((media) => {
      const { width, height } = media.getBoundingClientRect();
      return [width, height];
    });
  // The width stays 180 and the height follows the ratio: 360 by 720 gives 180 × 720 / 360 = 360,
  // and 1080 by 540 gives 90. A width of 0 yields no ratio, and the picture is 240 high. The card
  // adds no entry.
  await expect.poll(sizes).toEqual([
    [180, 360],
    [180, 90],
    [180, 240],
  ]);
});
