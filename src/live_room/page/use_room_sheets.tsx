import { Telemetry } from '#telemetry/telemetry.ts';
import { shade } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { RankingSheet } from '../audience/ranking_sheet.tsx';
import { OfferCard } from '../prompts/offer_card.tsx';
import { texts } from '../texts.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import { RoomToolSheet } from './room_tool_sheet.tsx';
import { useOpenMessages } from './use_open_messages.tsx';
import { useShareRoom } from './use_share_room.tsx';

/** Functions that open the sheets of a room. */
export function useRoomSheets(openDrawer = () => {}) {
  const layers = useLayers();
  const media = useHolder(RoomMediaController);
  const telemetry = useHolder(Telemetry);
  const openMessages = useOpenMessages();
  const share = useShareRoom();

  const clearStage = () => {
    media.stageHidden.value = true;
    telemetry.reportEventIfEnabled('roomControl', { control: 'hide_stage' });
  };

  const openRoomMenu = () =>
    void layers.showModalRoute(
      (sheet) => (
        <RoomToolSheet
          onClose={() => sheet.close()}
          onRooms={openDrawer}
          onMessages={() => openMessages()}
          onClearStage={clearStage}
          onShare={share}
        />
      ),
      { label: texts.tools },
    );

  const openRanking = () =>
    void layers.showModalRoute((sheet) => <RankingSheet onClose={() => sheet.close()} />, {
      label: texts.ranking,
    });

  const showOffer = () => void layers.dialog(() => <OfferCard />, { barrier: shade(30), label: texts.offer });

  return { openRoomMenu, openRanking, showOffer };
}

export type RoomSheets = ReturnType<typeof useRoomSheets>;
