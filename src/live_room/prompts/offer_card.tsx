/*
 * Shows one of three texts about the free gift: nothing is offered, it is still to be waited for,
 * or it is ready. RoomSideState gives the countdown, the profile gives the gift's id, and the
 * catalogue turns that id into a name and a picture. The card only reads these and claims nothing
 * itself.
 */
import { CurrentUserStore } from '#account/current_user_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { fillText } from '#core/text_table.ts';
import { formatSecondsAsClock } from '#core/time_formats.ts';
import { Center } from '#ui_kit/frame/layout.tsx';
import { computeDialogWidth } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { figureFont } from '#ui_kit/text/figures.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { RoomSideState } from '../sides/room_side_state.ts';
import { texts } from '../texts.ts';

/** A card about the free gift for staying in the room, and when it is ready. */
export function OfferCard() {
  const { progress, remainingSeconds } = useHolder(RoomSideState);
  const giftId = useHolder(CurrentUserStore).profile.value?.offeredGiftId;
  const { catalogue } = useHolder(MaterialCatalogStore);
  const offered = progress.value !== null;
  const left = offered ? remainingSeconds.value : 0;
  // Undefined while the catalogue is not loaded or does not list the id. The card then leaves out
  // the picture and uses the general gift text for the name.
  const gift = offered ? catalogue.value?.gifts.find(({ id }) => id === giftId) : undefined;
  // Whether anything is offered has to be asked first, because left is 0 in that case too and
  // would read as ready. The limit of 1 matches the clock below: at 1 the hint and the clock are
  // shown, below 1 the ready text stands alone.
  const hint = offered ? (left < 1 ? texts.offerIsReady : texts.offerHint) : texts.nothingOffered;
  return (
    <Center
      gap={10}
      width={Math.min(280, computeDialogWidth())}
      padding={24}
      background={colors.card}
      radius={18}
    >
      {gift && <RemoteImage src={gift.pictureUrl} width={84} height={84} fit="contain" />}
      <Text size="large" weight={600} align="center" style={{ textWrap: 'balance' }}>
        {fillText(hint, { gift: gift?.name ?? texts.offerGift })}
      </Text>
      {left >= 1 && (
        <Text size={30} weight={600} color={colors.accent} style={{ fontFamily: figureFont }}>
          {formatSecondsAsClock(left)}
        </Text>
      )}
    </Center>
  );
}
