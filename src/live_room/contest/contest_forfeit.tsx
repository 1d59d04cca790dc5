/*
 * Draws a cover with a close button over the picture of whichever host lost, and decides what a
 * tap on that button does. Both sides use the same component and read the same score, which is
 * told from the own host's side. Taking a cover off is local state of this component: the session
 * is not told, and the next change of outcome brings the cover back.
 */
import { useEffect, useState } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import { RoomOutcomeKind } from '#data/rooms/room_contest.ts';
import { giftSources } from '#gifts/wire.ts';
import { AssetImage } from '#shared/remote_assets/asset_image.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { useOpenGifts } from '../page/open_gifts.ts';
import './contest_forfeit.css';
import { RoomSessionController } from './room_session_controller.ts';
import { giftTexts as texts } from './texts.ts';

/** Covers the picture of a host who lost a contest. In the host's own room, gifts remove it. */
export function ContestForfeit({ ofPeer = false }) {
  const openGifts = useOpenGifts(giftSources.roomStage);
  const { outcome, status } = useHolder(RoomSessionController).score.value;
  const layers = useLayers();
  const [hidden, hide] = useState(false);
  // Without this reset, a cover taken off after one contest would stay hidden after the next loss,
  // as the component can remain mounted between them.
  useEffect(() => hide(false), [outcome]);
  // A draw or a null outcome matches neither side, so nobody is covered. The hooks stand above
  // this return because they must run in the same order on every render.
  if (outcome !== (ofPeer ? RoomOutcomeKind.won : RoomOutcomeKind.lost)) return null;
  const takeOff = () => {
    if (ofPeer) return hide(true);
    if (!status) return;
    // With 2 needed and 1 given, 1 is missing: the gifts open, the toast names 1, and the cover
    // stays. At zero or below, as with 3 given, the cover goes.
    const missing = status.needed - status.given;
    if (missing <= 0) return hide(true);
    openGifts();
    layers.toast(fillText(texts.stillNeeded, { count: missing }));
  };
  return (
    <div class="forfeit" inert={hidden}>
      <div class="glasses">
        <AssetImage name="call_forfeit.webp" width={104} height={80} alt={texts.forfeit} />
      </div>
      <Pressable label={texts.takeOff} onPress={takeOff}>
        <Icon name="close" size={10} />
      </Pressable>
    </div>
  );
}
