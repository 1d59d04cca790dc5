/*
 * Builds everything that belongs to one visit to a room and hands it back as a scope made around
 * the caller's. The room's state holder comes first, because the chat feed and most of the other
 * holders are built on it. Some instances are shared by several holders, so they are created as
 * constants before the chain that registers them. The room is started last, when the holders that
 * listen to it can already be in place.
 */
import { AccountStateStore } from '#account/account_state_store.ts';
import { AppStateStore } from '#account/chat/app_state_store.ts';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { ProfileCache } from '#account/people/profile_cache.ts';
import { Relations } from '#account/people/relations.ts';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { SettingsProvider } from '#account/settings_provider.ts';
import { HolderScope } from '#core/holder_scope.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { AppConfig } from '#data/app_config.ts';
import type { RoomId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { GiftEffects } from '#gifts/animation/gift_effects.ts';
import { OwnedItemList } from '#gifts/bag/owned_item_list.ts';
import { GiftPanelController } from '#gifts/panel/gift_panel_controller.ts';
import { Gateway } from '#net/gateway.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { Platform } from '#platform/platform.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { SessionConfigStore } from '#telemetry/session_config_store.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { RoomRankings } from '../audience/room_rankings.ts';
import { RoomUserListModel } from '../audience/room_user_list_model.ts';
import { RoomBannerQueue } from '../banners/room_banner_queue.ts';
import { BoxFinds } from '../boxes/box_finds.ts';
import { ClaimCountdownHolder } from '../boxes/claim_countdown.ts';
import { CallRequestController } from '../call_offer/call_request_controller.ts';
import { HostCallOffer } from '../call_offer/host_call_offer.ts';
import { RoomChallenge } from '../challenge/room_challenge.ts';
import { RoomChatFeed } from '../chat/room_chat_feed.ts';
import { openPollInWorker } from '../connection/open_poll_in_worker.ts';
import { RoomSessionController } from '../contest/room_session_controller.ts';
import { RoomGifts } from '../gifts/room_gifts.ts';
import { HostMenu } from '../host_menu/host_menu.ts';
import { RoomNoticeQueue } from '../notices/room_notice_queue.ts';
import { RoomPanelModel } from '../page/room_panel_model.ts';
import { RoomPrompt } from '../prompts/room_prompt.ts';
import { RoomSideState } from '../sides/room_side_state.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import { RoomActivities } from './room_activities.ts';
import { RoomEventList } from './room_event_list.ts';
import { RoomSlotOrder } from './room_slot_order.ts';
import { RoomStateHolder } from './room_state_holder.ts';

/** Enters a room: creates its holders, which live until the returned scope is released. */
export function enterRoom(
  around: HolderScope,
  roomId: RoomId,
  host: UserProfile,
  media: RoomMediaController,
  { isCall = false, admitted }: { isCall?: boolean; admitted?: ReadonlySignal<true | null> } = {},
): HolderScope {
  // Kept as a constant because the device id is read later, through the function given to the
  // room.
  const identity = around.get(SessionConfigStore);
  // One cache serves both the room and the session controller.
  const profiles = around.get(ProfileCache);
  // The room gets the HTTP client and the `restored` part of the connectivity, not the whole
  // platform object.
  const { http, connectivity } = around.get(Platform);
  // The account-wide services are looked up here and passed in, so the room does not need to know
  // the scope. `isCall` is false unless the caller says otherwise, and `admitted` may be
  // undefined.
  const room = new RoomStateHolder(roomId, host, {
    session: around.get(AppSessionNotifier),
    gateway: around.get(Gateway),
    relations: around.get(Relations),
    rooms: around.get(RemovableListState),
    wallet: around.get(WalletStore),
    http,
    config: around.get(AppConfig),
    // The arrow function keeps the call bound to its store and puts it off until the room needs
    // the id.
    deviceId: () => identity.deviceId(),
    openPoll: openPollInWorker,
    restored: connectivity.restored,
    profiles,
    isCall,
    admitted,
  });
  // The prompt and the host menu receive this same feed, so what they do with it concerns the chat
  // that is registered below.
  const feed = new RoomChatFeed(room, around.get(AccountStateStore), isCall);
  // Shared in the same way by the challenge and the session controller; a second model would split
  // the state of the panel between them.
  const panel = new RoomPanelModel();
  // `currentServerTime` is handed to four holders as a bare function, without its object. It has
  // to keep working that way: an ordinary method that reads `this` would break in all of them.
  const time = around.get(NtpTimeService);
  // May be undefined, and `RoomSideState` is created either way.
  const banners = around.find(RoomBannerQueue); // a private call has none
  // The media controller is lent, since it comes from the caller and is not created here. The
  // order of the chain matters for the entries made with `provideNow`: a factory among them may
  // use only the constants above. The factory of `GiftPanelController` reads `holders` itself,
  // which has no value until the whole chain has been evaluated. It must therefore run later, on
  // demand; run during the chain, it would throw a ReferenceError. The account's stores are read
  // inside the factories, from the surrounding scope.
  const holders: HolderScope = new HolderScope(around)
    .lend(RoomMediaController, media)
    .provideNow(RoomStateHolder, () => room)
    .provideNow(RoomChatFeed, () => feed)
    .provideNow(RoomSideState, () => new RoomSideState(room, around.find(AppStateStore), banners))
    .provideNow(RoomPanelModel, () => panel)
    .provideNow(RoomUserListModel, () => new RoomUserListModel(room))
    .provideNow(RoomRankings, () => new RoomRankings(room))
    .provide(RoomSlotOrder, () => new RoomSlotOrder(room, media, around.get(SettingsProvider)))
    .provideNow(RoomNoticeQueue, () => new RoomNoticeQueue(room))
    .provideNow(RoomActivities, () => new RoomActivities(room, time.currentServerTime))
    .provideNow(
      ClaimCountdownHolder,
      () => new ClaimCountdownHolder(room.worker, room.requests, time.currentServerTime),
    )
    .provide(BoxFinds, () => new BoxFinds(room.requests, host.id))
    .provideNow(RoomEventList, () => new RoomEventList(room))
    .provide(
      RoomPrompt,
      () =>
        new RoomPrompt({
          room,
          feed,
          account: around.get(AccountStateStore),
          currentUser: around.get(CurrentUserStore),
          relations: around.get(Relations),
          telemetry: around.get(Telemetry),
        }),
    )
    .provide(HostMenu, () => new HostMenu(room, feed, around.get(Telemetry)))
    .provideNow(HostCallOffer, () => new HostCallOffer(room))
    .provide(CallRequestController, () => new CallRequestController(around.get(CallService)))
    .provide(OwnedItemList, () => new OwnedItemList(around.get(Gateway)))
    .provide(
      GiftPanelController,
      () =>
        new GiftPanelController({
          catalogue: around.get(MaterialCatalogStore),
          currentUser: around.get(CurrentUserStore),
          banners: around.get(BannerEntryStore),
          ownedItems: holders.get(OwnedItemList),
        }),
    )
    .provide(
      GiftEffects,
      () => new GiftEffects(around.get(MaterialCatalogStore), around.get(AppSessionNotifier).userId),
    )
    .provide(RoomGifts, () => new RoomGifts(room, around.get(Gateway), around.find(AppStateStore), isCall))
    .provide(RoomChallenge, () => new RoomChallenge(room, panel, media, time.currentServerTime))
    .provideNow(
      RoomSessionController,
      () => new RoomSessionController(room, panel, media, profiles, time.currentServerTime),
    );
  // Must stay after the chain. `RoomActivities`, for example, subscribes to the worker's updates
  // in its constructor, and updates that came before that would be lost to it.
  room.start();
  // The caller owns the scope from here on and has to release it when the room is left.
  return holders;
}
