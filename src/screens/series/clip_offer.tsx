import { useSignalEffect } from '@preact/signals';
import { PriceChangedError } from '#account/coins/price_changed.ts';
import { fillText } from '#core/text_table.ts';
import type { ClipPost, SeriesClip } from '#data/posts/series.ts';
import { useTopUp } from '#shared/coins/top_up.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { CoinArt, LanternArt } from '#ui_kit/pictures/illustration.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import './clip_offer.css';
import type { ClipPurchase, SeriesViewer } from './series_viewer.ts';
import { texts } from './texts.ts';

type Choice = ClipPurchase | 'page';

/**
 * Returns a function that offers the ways to unlock a clip, and unlocks it. `unasked` means that the person has not
 * tapped for it.
 */
export function useClipOffer(viewer: SeriesViewer) {
  const layers = useLayers();
  const openLink = useOpenLink();
  const run = useRunAction();
  const topUp = useTopUp();
  return async function offer(clip: SeriesClip, shown: ClipPost, { unasked = false } = {}): Promise<void> {
    const post = viewer.postIfHere(clip.id) ?? shown; // its prices may have changed since it was shown
    const choice = await layers.dialog<Choice>(
      (layer) => <ClipOffer post={post} viewer={viewer} onEnd={(chosen) => layer.close(chosen)} />,
      { label: texts.locked, unasked },
    );
    if (choice === undefined) return;
    if (choice === 'page') {
      if (post.offerUrl) openLink(post.offerUrl);
      return;
    }
    const price = choice === 'clip' ? post.clipPrice : (post.wholePrice ?? 0);
    const failed = (error: unknown) => {
      if (error instanceof PriceChangedError) void offer(clip, post, { unasked: true });
      return topUp.openIfMissing(error, price);
    };
    await run(
      () => viewer.buy(clip.id, choice, price),
      () => layers.toast(texts.unlocked),
      { failed },
    );
  };
}

interface ClipOfferProps {
  post: ClipPost;
  viewer: Pick<SeriesViewer, 'currentId'>;
  onEnd: (choice?: Choice) => void;
}

function ClipOffer({ post, viewer, onEnd }: ClipOfferProps) {
  // An offer that has just opened by itself lets a swipe through. The person must not pay for the clip that they left.
  useSignalEffect(() => {
    if (viewer.currentId.value !== post.clipId) onEnd();
  });
  return (
    <div class="clip-offer">
      <LanternArt />
      <Text size="large" weight={600} color={colors.lightText}>
        {texts.locked}
      </Text>
      {post.offerUrl && (
        <Pressable class="page" onPress={() => onEnd('page')}>
          {texts.otherOffer}
        </Pressable>
      )}
      <div class="prices">
        {post.wholePrice !== null && (
          <PriceButton label={texts.unlockSeries} price={post.wholePrice} onPress={() => onEnd('series')} />
        )}
        <PriceButton label={texts.unlockClip} price={post.clipPrice} onPress={() => onEnd('clip')} />
      </div>
    </div>
  );
}

function PriceButton({ label, price, onPress }: { label: string; price: number; onPress: () => void }) {
  return (
    <Pressable class="price" commits onPress={onPress}>
      <Text size="medium" weight={600} color="#fff" lines={1}>
        {label}
      </Text>
      <span>
        <CoinArt size={14} />
        {fillText(texts.coins, { price })}
      </span>
    </Pressable>
  );
}
