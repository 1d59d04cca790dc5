/*
 * Mounts the panel of games with fake services and checks the retry after a failed load and the
 * heights given to `onShift`. The numbers follow from a screen 428 wide: the list is 164 high, a
 * low game is its ratio times the width, and the bottom inset is added to both.
 */
import { expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { LinkOpener } from '#shared/links/open_link.ts';
import { WebPageServices } from '#shared/web_page/web_page_services.ts';
import { unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import { EntryListPanel } from './entry_list_panel.tsx';

/**
 * Twice as wide as high, so its ratio is 0.5 unless a test sets another height. The blank page
 * needs no network.
 */
const game = { title: '猜灯谜', imageUrl: '', width: 400, height: 200, link: 'about:blank' };

function open(webEntries: () => Promise<object[]>, onShift = (_: number) => {}) {
  const pages = {
    completeAddress: (address: URL) => address,
    isOwn: () => false,
    findProblem: async () => null,
  };
  const holders = releaseAfterTest(new HolderScope())
    .lend(RoomStateHolder, { requests: { webEntries } } as never)
    .lend(WebPageServices, pages as never)
    .lend(LinkOpener, {} as never);
  return render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <EntryListPanel onClose={() => {}} onLeaveList={() => {}} onShift={onShift} />
      </LayerHost>
    </HolderProvider>,
  );
}

test('games that failed to load can be retried', async () => {
  // The first request fails and the later ones bring the game.
  const view = open(vi.fn(async () => [game]).mockRejectedValueOnce(unreachable()));
  await view.getByRole('button', { name: texts.tryAgain }).click();
  await expect.element(view.getByText(game.title)).toBeVisible();
});

test.each([
  ['a low game moves the picture up by the panel and the gesture bar', 200, [184, 234]],
  ['a game as high as the room leaves the picture in its place', 800, [184, 0]],
])('%s', async (_, height, shifts) => {
  // The inset is set before the panel opens, and the resize event makes the metrics take it in.
  // Hence 164 + 20 = 184 for the list and 0.5 * 428 + 20 = 234 for the low game.
  render(null).element().setAttribute('style', '--inset-bottom: 20px');
  visualViewport!.dispatchEvent(new Event('resize'));
  const onShift = vi.fn();
  const view = open(async () => [{ ...game, height }], onShift);
  await view.getByText(game.title).click();
  // The high game has a ratio of 800 / 400 = 2, over the limit of 1, so its shift is 0.
  expect(onShift.mock.calls.flat()).toEqual(shifts);
});

test('a game makes space for the header and the bar when the phone is turned', async () => {
  const onShift = vi.fn();
  const view = open(async () => [{ ...game, height: 400 }], onShift);
  await view.getByText(game.title).click();
  // A ratio of 1 does not count as high, so the shift is the full width of 428, with no inset
  // here.
  expect(onShift).toHaveBeenLastCalledWith(428);
  view.element().setAttribute('style', 'width: 926px; height: 428px'); // another window would zoom all later tests
  // Polled, because the panel reports the new shift some time after the resize, with no further
  // tap.
  await expect.poll(() => onShift.mock.lastCall).toEqual([230]);
});
