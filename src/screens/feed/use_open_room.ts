/*
 * Gives feed screens one way to open a room: it starts a visit for the report, pushes the room
 * page with the entry already at hand, and waits until the caller's own layer is uncovered. Only
 * then may the link notice appear. The room route is prepared beforehand, once the startup gate
 * has settled.
 */
import { useEffect } from 'preact/hooks';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { RouteName } from '#data/route_name.ts';
import { SettingsStore } from '#data/settings_store.ts';
import type { RoomOpenMode } from '#live_room/page/room_open_mode.ts';
import { HomePopupQueue } from '#screens/home/home_popup_queue.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { openVisit } from '#telemetry/visits.ts';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';
import { useHolder, useOptionalHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { showLinkNoticeIfDue } from './link_notice.ts';

/** Opens a room of the feed; resolves when the person returns. `source` and `position` go into the report. */
export function useOpenRoom(
  mode: RoomOpenMode,
  source: string = mode.source,
): (room: FeedEntry, position: number) => Promise<void> {
  const navigation = useNavigation();
  const layer = useLayer();
  const telemetry = useHolder(Telemetry);
  const wallet = useHolder(WalletStore);
  const settings = useHolder(SettingsStore);
  const currentUser = useHolder(CurrentUserStore);
  // Optional, because the hook can also be used where no popup queue is provided; the notice is
  // then skipped.
  const popups = useOptionalHolder(HomePopupQueue);
  const { settled } = useHolder(StartupGate);
  useEffect(() => void settled.then(() => navigation.prepare(RouteName.liveRoom)), [navigation]); // a tap then opens it at once
  return async (room, position) => {
    // The visit is opened while these arguments are built, so its key exists before the room page
    // does. The entry travels along with the id.
    await navigation.push(RouteName.liveRoom, {
      roomId: room.id,
      entry: room,
      mode,
      visitKey: openVisit(telemetry, { contentKind: 'live', contentId: room.id, source, position }),
    });
    await layer.whenUncovered(); // the person may have moved on to another room
    if (popups) await showLinkNoticeIfDue(popups, wallet, settings, currentUser);
  };
}
