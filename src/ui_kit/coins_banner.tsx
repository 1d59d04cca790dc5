import { BannerEntryStore } from '#account/banner_entry_store.ts';
import { useOpenLink } from './open_link.ts';
import { Pressable } from './pressable.tsx';
import { RemoteImage } from './remote_image.tsx';
import { computeDialogWidth } from './screen_metrics.ts';
import { texts } from './texts.ts';
import { useHolder } from './use_holder.tsx';

interface CoinsBannerProps {
  /** Replaces the usual way to open the offer's page. */
  onOpenLink?: (link: string) => void;
  /** Defaults to the width of a dialog. */
  width?: number;
}

/** The banner of the current offer for buying coins, if there is one. */
export function CoinsBanner({ onOpenLink, width = computeDialogWidth() }: CoinsBannerProps) {
  const openLink = useOpenLink();
  const banner = useHolder(BannerEntryStore).coins.value;
  if (!banner) return null;
  return (
    <Pressable label={texts.coinsOffer} onPress={() => (onOpenLink ?? openLink)(banner.linkUrl)}>
      <RemoteImage src={banner.imageUrl} width={width} ratio={900 / 383} radius={8} />
    </Pressable>
  );
}
