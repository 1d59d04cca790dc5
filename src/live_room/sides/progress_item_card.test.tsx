import { expect, test, vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { delay } from '#core/delay.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { TASK_GIFT } from '#data/gifts/content_item.ts';
import { newGift } from '#testing/gifts.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { Carousel } from '#ui_kit/pager/carousel.tsx';
import { RoomTimedOfferCard } from '../boxes/room_timed_offer_card.tsx';
import { RoomChatFeed } from '../chat/room_chat_feed.ts';
import { RoomGifts } from '../gifts/room_gifts.ts';
import { GiftOpener } from '../page/open_gifts.ts';
import { RoomPanelModel } from '../page/room_panel_model.ts';
import { RoomActivities } from '../state/room_activities.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { ProgressItemCard } from './progress_item_card.tsx';

test('a tap that was meant for the card before gives and says nothing when another one has turned up, also below a panel', async () => {
  const lantern = newGift({ kind: TASK_GIFT, name: '廊灯' });
  const giveGift = vi.fn(async () => {});
  const sendRoomChatText = vi.fn(async () => {});
  const layers = releaseAfterTest(new LayerStack());
  const holders = releaseAfterTest(new HolderScope())
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder({ gifts: [lantern] }) } as never)
    .lend(RoomActivities, { progress: new ValueHolder(null), secondsLeft: new ValueHolder(null) } as never)
    .lend(RoomStateHolder, { detail: new ValueHolder(null), host: new ValueHolder({}) } as never)
    .lend(RoomChatFeed, { sendRoomChatText } as never)
    .lend(RoomGifts, { giveGift } as never)
    .lend(GiftOpener, { open: () => {} })
    .lend(RoomPanelModel, releaseAfterTest(new RoomPanelModel()));
  const cards = (call?: { item: string }) => (
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>
        <div style={{ display: 'flex', width: 120, height: 160 }}>
          <Carousel
            items={['福袋', '廊灯']}
            renderItem={(name) => (name === '福袋' ? <RoomTimedOfferCard /> : <ProgressItemCard />)}
            keyOf={(name) => name}
            call={call}
            turns={false}
          />
        </div>
      </LayerHost>
    </HolderProvider>
  );
  render(cards());
  const give = page.getByRole('button', { name: '送廊灯' });
  const turnsUp = async (button: Locator) => {
    const away = () => button.query()?.getBoundingClientRect().x ?? 200;
    while (away() < 0 || away() > 60) await new Promise(requestAnimationFrame);
  };
  render(cards({ item: '廊灯' }));
  await turnsUp(give);
  await give.click();
  await delay(SEEN_MS);
  expect(giveGift).not.toHaveBeenCalled();
  await give.click();
  await expect.poll(() => giveGift.mock.calls.length).toBe(1);

  const panel = layers.open('sheet', () => <p>礼物</p>, { label: '礼物' });
  await delay(SEEN_MS);
  panel.close();
  await expect.element(give).toBeVisible();
  await give.click();
  await delay(SEEN_MS);
  expect(giveGift).toHaveBeenCalledOnce();
  await give.click();
  await expect.poll(() => giveGift.mock.calls.length).toBe(2);

  const ask = page.getByRole('button', { name: /要福袋/ });
  await delay(SEEN_MS);
  render(cards({ item: '福袋' }));
  await turnsUp(ask);
  await ask.click();
  await delay(SEEN_MS);
  expect(sendRoomChatText).not.toHaveBeenCalled();
  await ask.click();
  await expect.poll(() => sendRoomChatText.mock.calls.length).toBe(1);
});
