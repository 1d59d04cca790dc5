import { expect, test, vi } from 'vitest';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Relations } from '#account/people/relations.ts';
import { delay } from '#core/delay.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { RoomPanelModel } from '../page/room_panel_model.ts';
import { useCardSince } from '../sides/use_card_since.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import { FollowPrompt } from './follow_prompt_card.tsx';

function prepare() {
  const host = releaseAfterTest(new ValueHolder(newUserProfile({ id: '7', displayName: '老板' })));
  const followUser = vi.fn(async () => {});
  const holders = releaseAfterTest(new HolderScope())
    .lend(RoomStateHolder, { host, roomId: '9001' } as never)
    .lend(RoomPanelModel, releaseAfterTest(new RoomPanelModel()))
    .lend(Relations, { current: (profile: unknown) => profile, followUser } as never)
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never);
  return { host, followUser, holders, layers: releaseAfterTest(new LayerStack()) };
}

test('a tap beside the card does what it is for, and closes the card once people can have seen it', async () => {
  const { host, followUser, holders, layers } = prepare();
  const tapped = vi.fn();
  const done = vi.fn();
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>
        <button type="button" onClick={tapped}>
          说点什么
        </button>
        <FollowPrompt open onDone={done} />
      </LayerHost>
    </HolderProvider>,
  );
  const card = view.getByRole('region', { name: texts.followPrompt });
  const beside = view.getByText('说点什么');
  (beside.element() as HTMLElement).click(); // at once: on a busy machine the browser's own input comes too late
  expect([tapped.mock.calls.length, done.mock.calls.length]).toEqual([1, 0]);
  await expect.poll(() => card.element().matches('[data-unasked]')).toBe(false);
  expect(layers.top!.clear.peek(), 'what is bought beside it can open the purchase of coins').toBe(true);
  await view.getByText('老板').first().click();
  expect(done).not.toHaveBeenCalled();
  await beside.click();
  expect([tapped.mock.calls.length, done.mock.calls.length]).toEqual([2, 1]);

  await view.getByRole('button', { name: texts.follow }).click();
  await expect.poll(() => done.mock.calls.length).toBe(2);
  expect(followUser.mock.calls).toEqual([['7', '9001']]);
  host.update((profile) => ({ ...profile, followed: true })); // elsewhere
  await expect.element(card).not.toBeInTheDocument();
});

test('a gift that the card moves under a finger is not given', async () => {
  const { holders, layers } = prepare();
  const open = releaseAfterTest(new ValueHolder(false));
  const give = vi.fn();
  const Gift = () => <Pressable label="送灯笼" since={useCardSince()} onPress={give} />;
  const Prompt = () => <FollowPrompt open={open.value} onDone={() => {}} />;
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>
        <Gift />
        <Prompt />
      </LayerHost>
    </HolderProvider>,
  );
  const gift = view.getByRole('button', { name: '送灯笼' }).element() as HTMLElement;
  const tap = () =>
    gift.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 }));
  await delay(SEEN_MS);
  tap();
  expect(give).toHaveBeenCalledOnce();
  const before = gift.dataset['since'];
  open.value = true;
  await expect.poll(() => gift.dataset['since']).not.toBe(before);
  tap();
  expect(give).toHaveBeenCalledOnce();
});
