import { tryParseUri } from '#core/try_parse_uri.ts';
import { AppConfig } from '#data/app_config.ts';
import { RouteName } from '#data/route_name.ts';
import { isWebAddress } from '#data/web_address.ts';
import { openCoinPurchaseSheet } from '#gifts/coins/coin_purchase_sheet.tsx';
import { DeepLinks } from '#shared/links/deep_links.ts';
import { type LinkOpener, useOpenLink } from '#shared/links/open_link.ts';
import { useWebPage, WebPageView } from '#shared/web_page/web_page_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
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
  const follow = (link: string) => {
    links
      .openDeepLink(link, (route, args) => {
        if ('roomId' in args) switchRoom(args.roomId);
        else if (route === RouteName.topUp) void openCoinPurchaseSheet(layers);
        else return 'open';
        return 'handled';
      })
      .catch((error) => layers.toast(failureText(error)));
  };
  return (link, { asPage = false } = {}) => {
    const address = tryParseUri(link);
    if (!address) return false;
    if (!isWebAddress(config, address)) follow(link);
    else if (asPage) return openPage(link);
    else
      void layers.showModalRoute(
        (sheet) => <RoomWebSheet address={address} onClose={() => sheet.close()} />,
        { label: texts.webPage },
      );
    return true;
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
