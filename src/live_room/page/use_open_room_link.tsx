import { AppConfig } from '#data/app_config.ts';
import { isWebAddress } from '#data/web_address.ts';
import { openCoinPurchaseSheet } from '#gifts/coins/coin_purchase_sheet.tsx';
import { DeepLinks } from '#shared/links/deep_links.ts';
import { type LinkOpener, useOpenLink } from '#shared/links/open_link.ts';
import { readLink } from '#shared/links/read_link.ts';
import { texts as sharedTexts } from '#shared/texts.ts';
import { useWebPage, WebPageView } from '#shared/web_page/web_page_view.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { texts } from '../texts.ts';
import './room_sheet.css';
import { useSwitchRoom } from './use_switch_room.ts';

/**
 * Opens a link without leaving the room: web pages in a sheet, other rooms in place of this one, coin purchases
 * in their sheet. Ignores invalid links.
 */
export function useOpenRoomLink(): LinkOpener['open'] {
  const config = useHolder(AppConfig);
  const links = useHolder(DeepLinks);
  const layers = useLayers();
  const switchRoom = useSwitchRoom();
  const openPage = useOpenLink();
  const openSheet = (address: URL) =>
    layers.showModalRoute((sheet) => <RoomWebSheet address={address} onClose={() => sheet.close()} />, {
      label: texts.webPage,
      outlasts: true,
    });
  return (text, { asPage = false } = {}) => {
    const link = readLink(text);
    switch (link.kind) {
      case 'room':
        switchRoom(link.roomId);
        return true;
      case 'coins':
        void openCoinPurchaseSheet(layers);
        return true;
      case 'webPage':
        if (!isWebAddress(config, link.address)) return false;
        if (asPage) return openPage(text);
        void openSheet(link.address);
        return true;
      case 'incomplete':
        layers.toast(sharedTexts.linkIncomplete);
        return true;
      case 'unknown':
        return false;
      default:
        void links.open(link);
        return true;
    }
  };
}

interface RoomWebSheetProps {
  address: URL;
  onClose: () => void;
}

function RoomWebSheet({ address, onClose }: RoomWebSheetProps) {
  const page = useWebPage({ address, onClose });
  return (
    <div class="room-sheet">
      <WebPageView page={page} />
    </div>
  );
}
