import type { RoomId } from '#data/ids.ts';
import { RouteName } from '#data/route_name.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { useOptionalHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { texts } from '../texts.ts';
import { RoomPager } from './room_pager.ts';

/** Switches to another room, or says that the person is already there. */
export function useSwitchRoom(): (roomId: RoomId) => void {
  const pager = useOptionalHolder(RoomPager); // a private call has no pager
  const navigation = useNavigation();
  const layers = useLayers();
  return (roomId) => {
    if (pager?.current.peek().id === roomId) layers.toast(texts.hereAlready);
    else void navigation.push(RouteName.liveRoom, { roomId, mode: pager?.mode });
  };
}
