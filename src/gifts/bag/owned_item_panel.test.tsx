/*
 * Takes the bag through failing, empty and filled loads, then through a failing next page, and
 * finally taps a visible tile. The steps build on each other: the gateway's answer is swapped
 * before each load, and the number of list requests is counted over the whole test.
 */
import { expect, test } from 'vitest';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { ownedItemRequests as wire } from '#account/wire.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { ownedItemWire as ownedItem } from '#data/gifts/wire.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway, refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { texts } from '../texts.ts';
import { OwnedItemList } from './owned_item_list.ts';
import { OwnedItemPanel } from './owned_item_panel.tsx';

test('a bag that fails to load shows the reason and can be loaded on request, also its next page', async () => {
  const gateway = new FakeGateway({ [wire.listPath]: refusal(500, '背包打不开') });
  const list = releaseAfterTest(new OwnedItemList(gateway));
  const layers = releaseAfterTest(new LayerStack());
  const holders = releaseAfterTest(new HolderScope())
    .lend(CurrentUserStore, { profile: new ValueHolder(null) } as never)
    .lend(NtpTimeService, { currentServerTime: Date.now } as never);
  // Selecting does nothing here, so the tap at the end tests scrolling alone. There is no
  // clearSelection, so the test has to set scrollTop rather than send wheel or touch events.
  const panel = { selection: new ValueHolder(null), selectOwnedItem: () => {} } as never;
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>
        <OwnedItemPanel panel={panel} list={list} />
      </LayerHost>
    </HolderProvider>,
  );
  await expect.element(view.getByText('背包打不开')).toBeVisible();
  const reload = view.getByRole('button', { name: '重新加载' });
  gateway.answer(wire.listPath, { [pageWire.items]: [], [pageWire.next]: -1 });
  await reload.click();
  // An empty bag without an error still shows the grid with its shop tile.
  await expect.element(view.getByText(texts.shop)).toBeVisible();
  gateway.answer(wire.listPath, refusal(500, '又打不开'));
  await list.pages.refresh(); // a bag that was empty may have something in it now
  await expect.element(view.getByText('又打不开')).toBeVisible();

  const items = Array.from({ length: 40 }, (_, at) => ({
    [ownedItem.id]: at,
    [ownedItem.name]: `礼物${at}`,
    [ownedItem.imageUrl]: '',
    [ownedItem.kind]: 1,
    [ownedItem.count]: 2,
  }));
  gateway.answer(wire.listPath, { [pageWire.items]: items, [pageWire.next]: 30 });
  // Keeps the next press of the button clear of the double-tap time.
  await new Promise((done) => setTimeout(done, DOUBLE_TAP_MS));
  await reload.click();
  await expect.element(view.getByText('礼物0')).toBeVisible();

  gateway.answer(wire.listPath, refusal(500, '下一页打不开'));
  const bag = document.querySelector('.items') as HTMLElement;
  // Jumps between the end and 100 px, reaching the end three times. The pauses let the scroll
  // events arrive.
  for (const _ of [1, 2, 3, 4, 5]) {
    bag.scrollTop = bag.scrollTop > 100 ? 100 : bag.scrollHeight;
    await new Promise((done) => setTimeout(done, 50));
  }
  await expect.poll(() => layers.toasts.current.value?.text).toBe('下一页打不开');
  // The five are the first load, the reload, the refresh, the second reload and one failed next
  // page.
  expect(gateway.callsOf(wire.listPath), 'scrolling on does not ask again').toHaveLength(5);
  await view.getByRole('button', { name: texts.loadMore }).click();
  await expect.poll(() => gateway.callsOf(wire.listPath)).toHaveLength(6);

  // The start anchor and the space after the 8 pin the match to this one name.
  const tile = view.getByRole('button', { name: /^礼物8 / });
  const gap = () => tile.element().getBoundingClientRect().top - bag.getBoundingClientRect().top;
  // Puts the tile 5 px below the upper edge: with a gap of 120 it scrolls by 115.
  bag.scrollTop += gap() - 5;
  await tile.click();
  await new Promise((done) => setTimeout(done, 300)); // a scroll would have begun
  expect(gap(), 'a visible item stays in its place').toBe(5);
});
