/*
 * Takes the button and its dialog through a whole claim in a browser: too early, refused, then
 * successful. Fakes are lent in place of the holders, so the countdown moves by setting `state`,
 * and the call counts tell which steps follow a failure and which a success.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { BoxFinds } from './box_finds.ts';
import { ClaimCountdownHolder, type ClaimCountdownState } from './claim_countdown.ts';
import { boxProgress, TimedBoxButton } from './timed_box.tsx';

const item = { itemId: 'box', opensAt: 0 };

test('a box can be opened when its countdown ends, and again after a failure', async () => {
  const state = new ValueHolder<ClaimCountdownState>({ item, secondsLeft: 150 });
  const claim = vi.fn(async () => {});
  const reloadAndNotify = vi.fn(async () => {});
  const reload = vi.fn();
  const layers = releaseAfterTest(new LayerStack());
  const holders = releaseAfterTest(new HolderScope())
    .lend(ClaimCountdownHolder, { state, claim } as never)
    .lend(BoxFinds, { reload } as never)
    .lend(WalletStore, { reloadAndNotify } as never);
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>
        <TimedBoxButton />
      </LayerHost>
    </HolderProvider>,
  );
  // 150 seconds are cut to 99, the highest number the button shows.
  await expect.element(view.getByText('99')).toBeVisible();
  await view.getByRole('button', { name: '惊喜福袋' }).click();
  const card = page.getByRole('dialog').getByRole('button', { name: /惊喜福袋/ });
  await expect.poll(() => layers.top?.entered.value).toBe(true);
  // The shut card is marked with `aria-disabled` but still receives clicks, so it is the handler's
  // own check that must hold back the claim.
  (card.element() as HTMLElement).click();
  expect(claim).not.toHaveBeenCalled();

  state.value = { item, secondsLeft: null };
  claim.mockRejectedValueOnce(refusal(409, '来晚了'));
  await card.click();
  await expect.poll(() => layers.toasts.current.value?.text).toBe('来晚了');
  await new Promise((resolve) => setTimeout(resolve, 300)); // later than a double tap
  await card.click();
  // The dialog closes itself after the swelling, which leaves the page on top.
  await expect.poll(() => layers.top?.kind).toBe('page');
  expect(claim).toHaveBeenCalledTimes(2);
  // The wallet is reloaded after the refusal, too; the finds only after the success.
  expect(reloadAndNotify).toHaveBeenCalledTimes(2);
  expect(reload).toHaveBeenCalledTimes(1);
});

// Ten of ten gives 1 - 9/10 = 0.1. Zero of ten would give 1.1 and is cut to 1; a total of zero
// skips the division.
test.each([
  [10, 10, 0.1],
  [1, 10, 1],
  [0, 10, 1],
  [0, 0, 1],
])('%d of %d seconds left: the ring is %d full', (left, total, share) => {
  expect(boxProgress(left, total)).toBeCloseTo(share);
});
