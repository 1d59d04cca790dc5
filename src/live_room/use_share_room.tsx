import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { useRunAction } from '#ui_kit/run_action.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { shareCardTexts as texts } from './share_card/texts.ts';
import { RoomMediaController } from './video/room_media_controller.ts';

/** Opens a card that invites others to the room, with a moment of its video. */
export function useShareRoom(): () => void {
  const media = useHolder(RoomMediaController);
  const layers = useLayers();
  const run = useRunAction();
  const takeSnapshot = async () => (await media.player.peek()?.capturePicture()) ?? null;
  return () => {
    const snapshot = takeSnapshot();
    snapshot.catch(() => {}); // then the room's cover stands for it
    void run(
      () => import('./share_card/qr_card_view.tsx'),
      ({ QrCardView }) =>
        void layers.dialog((layer) => <QrCardView snapshot={snapshot} onClose={() => layer.close()} />, {
          barrier: 'rgb(20 18 24 / 88%)', // what stands below the card is read over the room's chat
          label: texts.card,
        }),
    );
  };
}
