/*
 * Lays a picture with a close button over the side that lost a call, and decides what closing
 * takes. On the own host's side the close button works once enough gifts are given; until then it
 * opens the gifts and says how many are missing. On the other host's side it hides the cover at
 * once.
 */
import { useEffect, useState } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import { RoomOutcomeKind } from '#data/room_call.ts';
import { giftSources } from '#gifts/wire.ts';
import { Icon } from '#ui_kit/icon.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { AssetImage } from '#ui_kit/remote_assets/asset_image.tsx';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { useOpenGifts } from '../open_gifts.ts';
import { RoomSessionController } from '../room_session_controller.ts';
import { giftTexts as texts } from './texts.ts';

/** Covers the picture of the host who lost a call. In the host's own room, gifts remove it. */
export function CallForfeit() {
  const openGifts = useOpenGifts(giftSources.roomStage);
  const { outcome, status } = useHolder(RoomSessionController).score.value;
  const layers = useLayers();
  const [hidden, hide] = useState(false);
  // A changed outcome brings the cover back, so hiding it lasts for one result only.
  useEffect(() => hide(false), [outcome]);
  const own = outcome === RoomOutcomeKind.lost;
  if (!own && outcome !== RoomOutcomeKind.won) return null;
  const takeOff = () => {
    // Without a status the missing number is unknown, so the tap does nothing.
    if (own && !status) return;
    // With 10 needed and 4 given, 6 are missing and the gifts open. With 10 or more given, or on
    // the other host's side, the cover is hidden.
    const missing = own && status ? status.needed - status.given : 0;
    if (missing <= 0) return hide(true);
    openGifts();
    layers.toast(fillText(texts.stillNeeded, { count: missing }));
  };
  return (
    <div class={own ? 'forfeit' : 'forfeit of-peer'} inert={hidden}>
      <div class="glasses">
        <AssetImage name="call_forfeit.webp" width={104} height={80} alt={texts.forfeit} />
      </div>
      <Pressable label={texts.takeOff} onPress={takeOff}>
        <Icon name="close" size={10} />
      </Pressable>
    </div>
  );
}
