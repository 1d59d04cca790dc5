import type { PopupNotice } from '#data/current_user_profile.ts';
import { readMediaRef } from '#data/media_ref.ts';
import { LoopingMovie } from '#ui_kit/animation/looping_movie.tsx';
import { useOpenLink } from '#ui_kit/open_link.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { screenMetrics } from '#ui_kit/screen_metrics.ts';
import { Text } from '#ui_kit/text.tsx';
import { PopupCloseButton } from './popup_close_button.tsx';

/** A popup with a picture or animation that opens a page. A tap beside it closes it. */
export function BannerPopupView({ notice, close }: { notice: PopupNotice; close: () => void }) {
  const openLink = useOpenLink();
  const { width } = screenMetrics.value;
  const size = width > 520 ? 412 : width;
  const place = {
    width: size,
    height: size,
    fit: 'contain',
    instead: <Text size={18}>{notice.title}</Text>,
  } as const;
  const media = readMediaRef(notice.imageUrl);
  return (
    <div class="popup-column">
      <Pressable label={notice.title} onPress={() => openLink(notice.linkUrl) && close()}>
        {media?.fileKind === 'movie' ? (
          <LoopingMovie material={media} {...place} />
        ) : (
          <RemoteImage eager src={notice.imageUrl} {...place} />
        )}
      </Pressable>
      <PopupCloseButton onPress={close} />
    </div>
  );
}
