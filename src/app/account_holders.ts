/*
 * Registers the stores and services that work with an account, in two layers.
 * provideAccountHolders fills the layer that stays across sign-outs, and its last entry ties a
 * second layer to the current user id, which signedInHolders builds for one person. Factories
 * reach each other through the scope. In the first chain they look up only entries registered
 * further up or holders from outside this chain, so a new entry belongs below the ones it uses.
 * Many stores share the same session, gateway and reload event, so a change to one of those
 * reaches them all.
 */
import { computed } from '@preact/signals-core';
import { AccountStateStore } from '#account/account_state_store.ts';
import { AppUpdates } from '#account/app_updates.ts';
import { AppStateStore } from '#account/chat/app_state_store.ts';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { Drafts } from '#account/drafts.ts';
import { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import { InboxStore } from '#account/lists/inbox_store.ts';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { ProfileCache } from '#account/people/profile_cache.ts';
import { ProfileMenuStore } from '#account/people/profile_menu_store.ts';
import { Relations } from '#account/people/relations.ts';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { SettingsProvider } from '#account/settings_provider.ts';
import type { Events } from '#core/emitter.ts';
import { HolderScope, KeyedHolderScope } from '#core/holder_scope.ts';
import { findWindowLocks, holdWindowLock, takeWindowLock } from '#core/window_lock.ts';
import { AppConfig } from '#data/app_config.ts';
import type { UserId } from '#data/ids.ts';
import { SettingsStore } from '#data/settings_store.ts';
import { Transfers } from '#media/transfers/transfers.ts';
import { UploadKind } from '#media/upload/upload_ticket.ts';
import { sharedUrlOf, Uploader } from '#media/upload/uploader.ts';
import { sharedPlayers } from '#media/video/shared_players.ts';
import { VideoPlayerRegistry } from '#media/video/video_player_registry.ts';
import { VoiceClips } from '#media/voice/voice_clips.ts';
import { Gateway } from '#net/gateway.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { Platform } from '#platform/platform.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { PushedMessages } from '#realtime/pushed_messages.ts';
import { RealtimeConnectionHolder } from '#realtime/realtime_connection_holder.ts';
import { RealtimeLog } from '#realtime/realtime_log.ts';
import { UserChannel } from '#realtime/user_channel.ts';
import { WatchedClips } from '#screens/series/watched_clips.ts';
import { MaterialStore } from '#shared/catalogue/material_store.ts';
import { FeatureGuide } from '#shared/guide/feature_guide.ts';
import { RemoteAssetStore } from '#shared/remote_assets/remote_asset_store.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { AnimationWorker } from '#ui_kit/animation/animation_worker.ts';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';

/**
 * Provides the holders that are needed only after the sign-in. The objects outlive a sign-out, but drop the
 * person's data then. The most important ones start loading at the sign-in.
 */
export function provideAccountHolders(holders: HolderScope): void {
  // These lookups run as soon as the function is called, not inside a factory, so
  // AppSessionNotifier, Gateway and Platform must be registered in the scope beforehand.
  const session = holders.get(AppSessionNotifier);
  const gateway = holders.get(Gateway);
  const { http, files, connectivity, device, lifecycle, pictureInPicture } = holders.get(Platform);
  const { restored } = connectivity;
  /** The service can also have been away without the network: once it sends the account, the rest is loaded too. */
  const answering: Events = {
    // Attaches one listener to both sources, and the returned function detaches it from both. A
    // network return followed by a loaded account therefore calls the listener twice, and a store
    // that takes this event has to cope with the repeated call. AccountStateStore takes the bare
    // network event instead, because its own loading is one of the two sources here.
    listen(listener) {
      // The store is looked up when someone listens, not when this object is built, because
      // AccountStateStore is registered only further down.
      const ends = [restored, holders.get(AccountStateStore).loaded].map((events) => events.listen(listener));
      return () => {
        for (const end of ends) end();
      };
    },
  };
  holders
    .provideNow(
      AccountStateStore,
      () => new AccountStateStore(session, gateway, holders.get(SettingsStore), restored),
    )
    .provideNow(InboxStore, () => new InboxStore(session, gateway, answering))
    .provideNow(CurrentUserStore, () => new CurrentUserStore(session, gateway, answering))
    .provideNow(MaterialCatalogStore, () => new MaterialCatalogStore(session, gateway, answering))
    .provide(RealtimeLog, () => new RealtimeLog(holders.get(Telemetry)))
    .provideNow(RealtimeConnectionHolder, () => {
      const { webSocket } = holders.get(Platform);
      const services = { gateway, webSocket, log: holders.get(RealtimeLog) };
      // The holder gets the session signal and the promise of the startup gate, not their present
      // values. It can outlive several sessions, so a session read once here would go stale.
      return new RealtimeConnectionHolder(session.session, services, holders.get(StartupGate).settled);
    })
    .provideNow(PushedMessages, () => {
      const { accountRecord } = holders.get(AccountStateStore);
      // Reading the record inside computed makes the channel follow the account. It is null both
      // while there is no record and when the record has no channel, so UserChannel has a single
      // empty case to handle.
      const channel = computed(() => accountRecord.value?.channel ?? null);
      return new UserChannel(holders.get(RealtimeConnectionHolder), channel, holders.get(RealtimeLog));
    })
    .provide(AnimationWorker, () => new AnimationWorker())
    .provide(MaterialStore, () => new MaterialStore(files, http, holders.get(AnimationWorker)))
    .provide(RemoteAssetStore, () => {
      const materials = holders.get(MaterialStore);
      // This store listens to the network return alone, so a freshly loaded account does not reach
      // it as it reaches the stores that take the combined event.
      return new RemoteAssetStore(gateway, restored, { files, http, materials });
    })
    .provide(
      Uploader,
      () =>
        new Uploader({
          gateway,
          http,
          files,
          storage: holders.get(AppConfig).storage,
          // A function, because the uploader stays when the person changes. A copied id would
          // still name the person who was signed in when the uploader was first used.
          userId: () => session.userId,
          now: serverTimeOf(holders),
        }),
    )
    .provide(
      Relations,
      () => new Relations(session, gateway, holders.get(AccountStateStore), holders.get(Telemetry)),
    )
    .provide(
      WalletStore,
      () =>
        new WalletStore(session, gateway, holders.get(Telemetry), {
          restored: answering,
          lifecycle,
          holdWindowLock,
          catalogue: holders.get(MaterialCatalogStore),
        }),
    )
    .provide(ProfileMenuStore, () => new ProfileMenuStore(session, gateway, answering))
    .provide(BannerEntryStore, () => new BannerEntryStore(session, gateway, answering))
    .provide(ProfileCache, () => new ProfileCache(session, gateway, holders.get(Relations)))
    .provideNow(
      RemovableListState,
      () => new RemovableListState(session, gateway, holders.get(Relations), serverTimeOf(holders)),
    )
    .provide(VideoPlayerRegistry, () => sharedPlayers(holders.get(AppConfig), restored))
    .provideNow(
      SettingsProvider,
      () => new SettingsProvider(holders.get(SettingsStore), holders.get(Telemetry), pictureInPicture),
    )
    .provide(AppUpdates, () => new AppUpdates(gateway, device))
    .provide(FeatureGuide, () => new FeatureGuide(holders.get(SettingsStore)))
    .provide(WatchedClips, () => new WatchedClips())
    .provide(Drafts, () => new Drafts(session))
    .provideNow(KeyedHolderScope, () => {
      // Turns the null of a signed-out session into undefined, the key for nobody. If one person
      // leaves and another signs in, the key goes from the first id to undefined and then to the
      // second id.
      const signedIn = computed(() => session.userId ?? undefined);
      // The long-lived scope is passed along with the id, so that the holders of one person can
      // use the shared stores.
      return new KeyedHolderScope(signedIn, (userId) => signedInHolders(holders, userId));
    });
}

/** Starts the clock service at the first use. */
const serverTimeOf = (holders: HolderScope) => () => holders.get(NtpTimeService).currentServerTime();

/** Creates the holders that live as long as one person is signed in. */
function signedInHolders(holders: HolderScope, userId: UserId): HolderScope {
  const gateway = holders.get(Gateway);
  // Chats and calls get the same message source. It belongs to the outer scope, so it does not end
  // with the person's holders, and whatever listens to it there has to stop listening by itself.
  const pushes = holders.get(PushedMessages);
  // Their first page shows the rooms. Newcomers see a welcome page first, which leads them to follow someone.
  if (!holders.get(AppSessionNotifier).isNewcomer) void holders.get(RemovableListState).refresh();
  // The new scope has the outer one as its parent, but the factories below look things up in the
  // outer scope, not in the new one. They can reach the shared stores, yet not each other:
  // AppStateStore, for instance, cannot get Transfers through this variable.
  return new HolderScope(holders)
    .provideNow(
      AppStateStore,
      () =>
        new AppStateStore({
          userId,
          session: holders.get(AppSessionNotifier),
          account: holders.get(AccountStateStore),
          profiles: holders.get(ProfileCache),
          gateway,
          envelopeKeys: holders.get(AppConfig).envelope,
          pushes,
          telemetry: holders.get(Telemetry),
          platform: holders.get(Platform),
          serverTime: serverTimeOf(holders),
          windowLocks: { hold: holdWindowLock, find: findWindowLocks },
          drafts: holders.get(Drafts).open('chats', () => new Map()),
          // The wallet is looked up when a gift arrives, so setting up the chats does not create
          // it.
          onGiftReceived: () => holders.get(WalletStore).markStale(), // it adds to what the person has earned
          async uploadPicture(file, signal) {
            // Looked up for each picture, so the uploader is not needed until someone sends one.
            const uploader = holders.get(Uploader);
            // The address exists only after the upload has finished. A failed upload rejects the
            // whole call, and the caller gets no address. The signal is passed on so that the
            // caller can cancel.
            return sharedUrlOf(
              await uploader.uploadFile(file, 'userPicture', UploadKind.picture, { signal }),
            );
          },
        }),
    )
    .provideNow(
      Transfers,
      () =>
        new Transfers({
          userId,
          gateway,
          uploader: holders.get(Uploader),
          files: holders.get(Platform).files,
          telemetry: holders.get(Telemetry),
          restored: holders.get(Platform).connectivity.restored,
          holdWindowLock,
        }),
    )
    .provide(VoiceClips, () => new VoiceClips())
    .provide(
      CallService,
      () =>
        new CallService({
          gateway,
          pushes,
          // This calls serverTime(), whereas serverTimeOf calls currentServerTime(). They are two
          // methods of the clock service, so the helper is not a drop-in replacement here. Both
          // look the service up only when a time is wanted.
          serverTime: () => holders.get(NtpTimeService).serverTime(),
          takeWindowLock,
        }),
    );
}
