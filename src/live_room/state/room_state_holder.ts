import { computed } from '@preact/signals-core';
import { GiftSendScene, type WalletStore } from '#account/coins/wallet_store.ts';
import type { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { ProfileCache } from '#account/people/profile_cache.ts';
import type { Relations } from '#account/people/relations.ts';
import type { Session } from '#account/session/follow_session.ts';
import type { Events } from '#core/emitter.ts';
import { readOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import type { AppConfig } from '#data/app_config.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import type { RoomId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { RoomDetail, RoomEntryReply } from '#data/rooms/room_detail.ts';
import { type RoomEvent, readRemoval } from '#data/rooms/room_events.ts';
import type { Gateway } from '#net/gateway.ts';
import type { HttpClient } from '#platform/platform.ts';
import { findRoomAddress, RoomServer } from '../connection/room_server.ts';
import type { RoomUpdate } from '../connection/room_update.ts';
import { type OpenPoll, RoomWorker } from '../connection/room_worker.ts';
import { texts } from '../texts.ts';
import { RoomRequests } from './room_requests.ts';

const RETRY_MS = 5000;

export interface GiftOptions {
  /** Gifts in quick succession count as one combo. */
  readonly combo?: boolean;
  onComboEnd?(): void;
}

interface RoomServices {
  readonly session: Session;
  readonly gateway: Gateway;
  readonly profiles: Pick<ProfileCache, 'lookupCachedOrLoad'>;
  readonly relations: Pick<Relations, 'current'>;
  /** The lists of live rooms. */
  readonly rooms: Pick<RemovableListState, 'removeItemById'>;
  readonly wallet: Pick<WalletStore, 'sendGift'>;
  readonly http: HttpClient;
  readonly config: Pick<AppConfig, 'development' | 'services'>;
  deviceId(): string;
  readonly openPoll: OpenPoll;
  /** Emits when the network is back. */
  readonly restored?: Events;
  /** True once the person may enter. They may have to pay first. */
  readonly admitted?: ReadonlySignal<true | null>;
  /** The room of a private call, where the other person may hide who they are. Hosts of live rooms are known. */
  readonly isCall?: boolean;
}

/** The live room that the person is in, from entering until release: its host, details, server and state. */
export class RoomStateHolder {
  private readonly scope = new Scope();
  private readonly hostProfile: ValueHolder<UserProfile>;
  private readonly detailHolder = this.holder<RoomDetail | null>(null);
  private readonly errorHolder = this.holder<unknown>(null);
  private readonly entryHolder = this.holder<RoomEntryReply | null>(null);
  private readonly endedHolder = this.holder(false);
  private readonly removedHolder = this.holder<string | null>(null);
  private cancelRetry = () => {};

  readonly requests: RoomRequests;
  readonly worker: RoomWorker;

  /** The host, with the current follow state. */
  readonly host: ReadonlySignal<UserProfile>;
  readonly detail: ReadonlySignal<RoomDetail | null> = this.detailHolder;
  /** Why the room's server is not known yet. */
  readonly error: ReadonlySignal<unknown> = this.errorHolder;
  readonly entry: ReadonlySignal<RoomEntryReply | null> = this.entryHolder;
  /** The host has ended the room. */
  readonly ended: ReadonlySignal<boolean> = this.endedHolder;
  /** The message for a person who was removed from the room. */
  readonly removed: ReadonlySignal<string | null> = this.removedHolder;
  /** The id of the host's running or next contest with another host, kept by `RoomSessionController`. */
  contestId: number | null = null;

  constructor(
    readonly roomId: RoomId,
    host: UserProfile,
    private readonly services: RoomServices,
  ) {
    this.requests = new RoomRequests(services.gateway, roomId, this.scope.signal, services.restored);
    this.hostProfile = this.holder(host);
    this.host = computed(() => {
      const host = services.relations.current(this.hostProfile.value);
      return services.isCall || !host.masked ? host : { ...host, masked: false };
    });
    this.worker = this.scope.own(new RoomWorker(services.openPoll));
    this.scope.own(this.worker.updates.listen((update) => this.take(update)));
  }

  /** Call this once all listeners for updates are in place. */
  start(): void {
    const { id, masked } = this.hostProfile.peek();
    // The cached profile may be from before they hid who they are.
    const loaded = this.services.profiles
      .lookupCachedOrLoad(id)
      .then((profile) => (masked ? { ...profile, masked } : profile));
    void this.connect();
    fill(this.entryHolder, this.requests.entry(id));
    fill(this.hostProfile, loaded);
  }

  /** Finds the room's server and starts polling it. Retries by itself; call it again to retry at once. */
  async connect(): Promise<void> {
    this.errorHolder.value = null;
    await this.findServer();
  }

  /** Sends the host a gift. `source` is where it was sent from, for telemetry. */
  async sendCommandRequest(
    item: ContentItem,
    count: number,
    source: string,
    { combo = true, onComboEnd }: GiftOptions = {},
  ): Promise<void> {
    const receiverIds = [this.hostProfile.peek().id];
    const gift = { scene: GiftSendScene.room, item, count, receiverIds, combo, roomId: this.roomId };
    await this.services.wallet.sendGift(gift, source, onComboEnd);
    this.worker.refresh();
  }

  /** Sends a gift as part of a combo. Calls `onComboEnd` when no other follows. */
  sendWithAck(item: ContentItem, count: number, source: string, onComboEnd?: () => void): Promise<void> {
    return this.sendCommandRequest(item, count, source, { combo: true, onComboEnd });
  }

  release(): void {
    this.scope.release();
  }

  private async findServer(): Promise<void> {
    const { http, config, session, deviceId, admitted } = this.services;
    this.scope.drop(this.cancelRetry);
    try {
      const detail = await this.requests.detail();
      this.detailHolder.value = detail;
      this.errorHolder.value = null;
      const address = findRoomAddress(config, detail.server);
      if (admitted) await waitForValue(admitted, this.scope.signal);
      const token = session.session.peek()?.token;
      if (!address || !token || this.scope.released) return;
      this.worker.start(new RoomServer(http, address, this.roomId, { token, deviceId: deviceId() }));
    } catch (error) {
      this.errorHolder.value = error;
      this.scope.drop(this.cancelRetry); // two failed tries would both start another one
      this.cancelRetry = this.scope.after(RETRY_MS, () => void this.findServer());
    }
  }

  private holder<T>(value: T): ValueHolder<T> {
    return this.scope.own(new ValueHolder(value));
  }

  private take({ onAir, events = [] }: RoomUpdate): void {
    if (onAir === false && !this.endedHolder.peek()) {
      this.endedHolder.value = true;
      this.services.rooms.removeItemById(this.roomId);
    }
    for (const event of events) readOrNull(() => this.act(event));
  }

  private act({ kind, payload }: RoomEvent): void {
    if (kind !== 'removal') return;
    const { userId, message } = readRemoval(payload);
    if (userId !== this.services.session.userId || this.removedHolder.peek() !== null) return;
    this.removedHolder.value = message || texts.removed;
    this.worker.release();
    this.services.rooms.removeItemById(this.roomId);
  }
}

/** Writes the answer to the holder. On failure the last value stays. */
function fill<T>(holder: ValueHolder<T>, answer: Promise<T>): void {
  answer.then(
    (value) => {
      holder.value = value;
    },
    () => {},
  );
}
