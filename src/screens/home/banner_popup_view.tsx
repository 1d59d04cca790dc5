import type { PopupNotice } from '#data/current_user_profile.ts';
import { useOpenLink } from '#ui_kit/open_link.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { screenMetrics } from '#ui_kit/screen_metrics.ts';
import { Text } from '#ui_kit/text.tsx';
import { PopupCloseButton } from './popup_close_button.tsx';

/** A picture that leads to a page. A tap beside it closes it. */
export function BannerPopupView({ notice, close }: { notice: PopupNotice; close: () => void }) {
  const openLink = useOpenLink();
  const { width } = screenMetrics.value;
  const size = width > 520 ? 412 : width;
  return (
    <div class="popup-column">
      <Pressable label={notice.title} onPress={() => openLink(notice.linkUrl) && close()}>
        <RemoteImage
          eager
          src={notice.imageUrl}
          width={size}
          height={size}
          fit="contain"
          instead={<Text size={18}>{notice.title}</Text>}
        />
      </Pressable>
      <PopupCloseButton onPress={close} />
    </div>
  );
}
