import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { shade } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { shareCardTexts as texts } from '../share_card/texts.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';

/** Opens the room's invitation card with a frame of its video. */
export function useShareRoom(): () => void {
  const media = useHolder(RoomMediaController);
  const layers = useLayers();
  const run = useRunAction();
  const takeSnapshot = async () => (await media.player.peek()?.capturePicture()) ?? null;
  return () => {
    const snapshot = takeSnapshot();
    snapshot.catch(() => {}); // the card uses the cover instead
    void run(
      () => import('../share_card/qr_card_view.tsx'),
      ({ QrCardView }) =>
        void layers.dialog((layer) => <QrCardView snapshot={snapshot} onClose={() => layer.close()} />, {
          barrier: shade(88), // the texts below the card must be readable over the chat
          label: texts.card,
        }),
    );
  };
}
