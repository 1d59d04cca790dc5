import { expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { ClipPost, SeriesClip } from '#data/posts/series.ts';
import { TopUpOpener } from '#shared/coins/top_up.ts';
import { LinkOpener } from '#shared/links/open_link.ts';
import { refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useClipOffer } from './clip_offer.tsx';
import type { SeriesViewer } from './series_viewer.ts';
import { texts } from './texts.ts';

const buy = vi.fn();
const openTopUp = vi.fn();

/** Opens the offer for clip 5. Returns the view and the clip in front. */
async function openOffer() {
  const currentId = new ValueHolder(5);
  const holders = releaseAfterTest(new HolderScope())
    .lend(TopUpOpener, { open: openTopUp })
    .lend(LinkOpener, { open: () => false });
  const post = { clipId: 5, clipPrice: 60, wholePrice: 300, offerUrl: null } as ClipPost;
  function Offer() {
    const offer = useClipOffer({ buy, currentId, postIfHere: () => post } as unknown as SeriesViewer);
    return (
      <button type="button" onClick={() => void offer({ id: 5 } as SeriesClip, post)}>
        offer
      </button>
    );
  }
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <Offer />
      </LayerHost>
    </HolderProvider>,
  );
  await view.getByRole('button', { name: 'offer' }).click();
  return { view, currentId };
}

test.each([
  ['the whole series', texts.unlockSeries, 'series', 300],
  ['one clip', texts.unlockClip, 'clip', 60],
])('with too few coins for %s, the purchase of coins opens for its price', async (_, choice, what, price) => {
  buy.mockReset().mockRejectedValue(refusal(60012, '余额不足'));
  openTopUp.mockReset();
  const { view } = await openOffer();
  await view.getByRole('button', { name: choice }).click();
  await expect.poll(() => openTopUp.mock.calls).toEqual([[price]]);
  expect(buy.mock.calls).toEqual([[5, what, price]]);
});

test('an offer closes when the person swipes on to another clip', async () => {
  const { view, currentId } = await openOffer();
  const price = view.getByRole('button', { name: texts.unlockClip });
  await expect.element(price).toBeVisible();
  currentId.value = 6;
  await expect.element(price).not.toBeInTheDocument();
});
