/*
 * Builds the holders of one room out of services taken from the surrounding scope. The room's
 * state comes first, because the chat feed, the side state and the session controller are made
 * with it. They are provided in a new scope on top of the surrounding one, and the room is started
 * at the end, just before that scope goes to the caller.
 */
import { AccountStateStore } from '#account/account_state_store.ts';
import { AppSessionNotifier } from '#account/app_session.ts';
import { AppStateStore } from '#account/chat/app_state_store.ts';
import { ProfileCache } from '#account/profile_cache.ts';
import { Relations } from '#account/relations.ts';
import { RemovableListState } from '#account/removable_list_state.ts';
import { WalletStore } from '#account/wallet_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { AppConfig } from '#data/app_config.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { Gateway } from '#net/gateway.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { Platform } from '#platform/platform.ts';
import { SessionConfigStore } from '#telemetry/session_config_store.ts';
import { openPollInWorker } from './open_poll_in_worker.ts';
import { RoomChatFeed } from './room_chat_feed.ts';
import { RoomPanelModel } from './room_panel_model.ts';
import { RoomSessionController } from './room_session_controller.ts';
import { RoomSideState } from './room_side_state.ts';
import { RoomStateHolder } from './room_state_holder.ts';
import { texts } from './texts.ts';

/** Lets the signed-in person into a room: its holders live until the returned scope is released. */
export function enterRoom(around: HolderScope, roomId: string, host: UserProfile): HolderScope {
  const identity = around.get(SessionConfigStore);
  const profiles = around.get(ProfileCache);
  const room = new RoomStateHolder(roomId, host, {
    session: around.get(AppSessionNotifier),
    gateway: around.get(Gateway),
    relations: around.get(Relations),
    rooms: around.get(RemovableListState),
    wallet: around.get(WalletStore),
    http: around.get(Platform).http,
    config: around.get(AppConfig),
    // Wrapped in a function, so the id is asked of the store when it is needed and not on entry.
    deviceId: () => identity.deviceId(),
    openPoll: openPollInWorker,
    profiles,
  });
  const feed = new RoomChatFeed(room, around.get(AccountStateStore));
  // Made before the scope, since the scope and the session controller must share this one object.
  const panel = new RoomPanelModel();
  // Needs the feed, which is why that exists before the scope: an invitation link is put into this
  // room's chat as a local notice.
  const invite = (link: string) => feed.addLocalNoticeMessage(texts.invitation, link);
  const holders = new HolderScope(around)
    .provideNow(RoomStateHolder, () => room)
    .provideNow(RoomChatFeed, () => feed)
    .provideNow(RoomSideState, () => new RoomSideState(room, around.find(AppStateStore), invite))
    .provideNow(RoomPanelModel, () => panel)
    .provideNow(
      RoomSessionController,
      () => new RoomSessionController(room, panel, profiles, around.get(NtpTimeService).currentServerTime),
    );
  // Started last, when the holders built on it are in place. If one of the steps above throws, the
  // room has not begun.
  room.start();
  return holders;
}
