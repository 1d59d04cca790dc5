import { expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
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

test.each([
  ['the whole series', texts.unlockSeries, 'series', 300],
  ['one clip', texts.unlockClip, 'clip', 60],
])('with too few coins for %s, the purchase of coins opens for its price', async (_, choice, what, price) => {
  const buy = vi.fn().mockRejectedValue(refusal(60012, '余额不足'));
  const openTopUp = vi.fn();
  const holders = releaseAfterTest(new HolderScope())
    .lend(TopUpOpener, { open: openTopUp })
    .lend(LinkOpener, { open: () => false });
  const post = { clipPrice: 60, wholePrice: 300, offerUrl: null } as ClipPost;
  function Offer() {
    const offer = useClipOffer({ buy, postIfHere: () => post } as unknown as SeriesViewer);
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
  await view.getByRole('button', { name: choice }).click();
  await expect.poll(() => openTopUp.mock.calls).toEqual([[price]]);
  expect(buy.mock.calls).toEqual([[5, what, price]]);
});
