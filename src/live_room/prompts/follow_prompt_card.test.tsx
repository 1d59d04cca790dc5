import { expect, test, vi } from 'vitest';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Relations } from '#account/people/relations.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { drag } from '#testing/drag.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import type { Layer } from '#ui_kit/layers/layer_stack.ts';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { FollowPromptCard } from './follow_prompt_card.tsx';

test('a swipe beside the card closes it, up or down', async () => {
  const host = new ValueHolder(newUserProfile({ id: '7', displayName: '老板' }));
  const holders = releaseAfterTest(new HolderScope())
    .lend(RoomStateHolder, { host, roomId: '9001' } as never)
    .lend(Relations, { current: (profile: unknown) => profile } as never)
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never);
  const layers = releaseAfterTest(new LayerStack());
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>
        <p>直播</p>
      </LayerHost>
    </HolderProvider>,
  );
  for (const to of [200, 600]) {
    const closed = vi.fn();
    const follow = (card: Layer) => <FollowPromptCard onDone={() => card.close()} />;
    void layers.sheet(follow, { label: '关注' }).then(closed);
    await expect.element(view.getByText('老板').first()).toBeVisible();
    await vi.waitFor(() => expect(layers.top?.entered.value).toBe(true));
    expect(closed).not.toHaveBeenCalled();
    await (await drag({ x: 200, y: 400 }, { x: 200, y: to })).lift();
    await expect.poll(() => layers.depth.value).toBe(0);
    expect(closed).toHaveBeenCalledOnce();
  }
});
