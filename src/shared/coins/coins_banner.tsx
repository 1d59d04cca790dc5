import { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { computeDialogWidth } from '#ui_kit/frame/screen_metrics.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { useOpenLink } from '../links/open_link.ts';
import { texts } from '../texts.ts';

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
