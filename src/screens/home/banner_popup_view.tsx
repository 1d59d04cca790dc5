/*
 * Shows a popup notice as a square movie or picture with a close button beneath it. The media
 * reference read from the notice's image address decides which of the two is drawn, and both share
 * the same size and fallback title.
 */
import { readMediaRef } from '#data/media_ref.ts';
import type { PopupNotice } from '#data/people/current_user_profile.ts';
import { LoopingMovie } from '#shared/catalogue/looping_movie.tsx';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { PopupCloseButton } from './popup_close_button.tsx';

/** A popup with a picture or animation that opens a page. A tap beside it closes it. */
export function BannerPopupView({ notice, close }: { notice: PopupNotice; close: () => void }) {
  const openLink = useOpenLink();
  const { width } = screenMetrics.value;
  // Windows wider than 520 get a fixed square of 412; others use their full width. So 600 gives
  // 412, 390 gives 390, and 520 itself still gives 520.
  const size = width > 520 ? 412 : width;
  const place = {
    width: size,
    height: size,
    fit: 'contain',
    instead: (
      <Text size="title" color={colors.lightText}>
        {notice.title}
      </Text>
    ),
  } as const;
  // If no reference can be read, the optional access below falls through to the plain image.
  const media = readMediaRef(notice.imageUrl);
  // The popup closes after a press only if openLink returns a truthy result; otherwise it stays
  // open.
  return (
    <div class="popup-column">
      <Pressable label={notice.title} onPress={() => openLink(notice.linkUrl) && close()}>
        {media?.fileKind === 'movie' ? (
          <LoopingMovie material={media} {...place} />
        ) : (
          <RemoteImage eager bare src={notice.imageUrl} {...place} />
        )}
      </Pressable>
      <PopupCloseButton onPress={close} />
    </div>
  );
}
