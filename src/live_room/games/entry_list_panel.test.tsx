import { expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import { EntryListPanel } from './entry_list_panel.tsx';

test('games that failed to load can be retried', async () => {
  const game = { title: '猜灯谜', imageUrl: '', width: 375, height: 260, link: 'https://game.example' };
  const webEntries = vi.fn(async () => [game]).mockRejectedValueOnce(unreachable());
  const holders = releaseAfterTest(new HolderScope()).lend(RoomStateHolder, {
    requests: { webEntries },
  } as never);
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <EntryListPanel onClose={() => {}} onShift={() => {}} />
      </LayerHost>
    </HolderProvider>,
  );
  await view.getByRole('button', { name: texts.tryAgain }).click();
  await expect.element(view.getByText(game.title)).toBeVisible();
});
