import { untracked } from '@preact/signals-core';
import type { WalletStore } from '#account/coins/wallet_store.ts';
import type { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { Events } from '#core/emitter.ts';
import { LatestOnly } from '#core/latest_only.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { RoomId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { PlaybackRecord } from '#data/posts/playback_record.ts';
import { isLasting, isRefusal } from '#net/gateway.ts';
import { measureLoadTime } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';

export type DoorState =
  /** The service has not answered yet. */
  | { readonly kind: 'opening' }
  | { readonly kind: 'open'; readonly host?: UserProfile }
  | { readonly kind: 'priced'; readonly price: number; readonly host: UserProfile }
  | { readonly kind: 'closed'; readonly message: string };

/**
 * Whether a room is open, paid or closed for the person. While the service cannot be reached, the door is open, and the
 * room shows that there is no connection.
 */
export class RoomDoor {
  private readonly scope = new Scope();
  private readonly loads = this.scope.own(new LatestOnly());
  private readonly stateHolder = this.scope.own(new ValueHolder<DoorState>({ kind: 'opening' }));

  readonly state: ReadonlySignal<DoorState> = this.stateHolder;

  constructor(
    private readonly rooms: Pick<RemovableListState, 'fetchCachedRecord' | 'payEntry' | 'refreshRecord'>,
    private readonly roomId: RoomId,
    private readonly wallet: Pick<WalletStore, 'payOnce'>,
    private readonly telemetry: Pick<Telemetry, 'openTrackRun'>,
    /** Emits when the network is back. */
    private readonly restored?: Events,
  ) {}

  /**
   * Asks the service until it answers. Without a readable answer the door stays as it is. A cached record counts as an
   * answer, unless `anew` is set.
   */
  async load({ anew = false } = {}): Promise<void> {
    const turn = this.loads.begin();
    const ask = async (): Promise<DoorState> => {
      try {
        const { rooms, roomId } = this;
        return stateOf(await (anew ? rooms.refreshRecord(roomId) : rooms.fetchCachedRecord(roomId)));
      } catch (error) {
        if (isRefusal(error)) return { kind: 'closed', message: error.message };
        if (turn.current && this.stateHolder.peek().kind === 'opening')
          this.stateHolder.value = { kind: 'open' };
        throw error;
      }
    };
    const options = { signal: turn.signal, restored: this.restored, unless: isLasting };
    const state = await retryLoad(ask, options).catch(() => null);
    if (state && turn.current) this.stateHolder.value = state;
  }

  /** Asks again at each look at a price: it may have been paid elsewhere. */
  async refreshIfStale(): Promise<void> {
    if (this.stateHolder.peek().kind === 'priced') await untracked(() => this.load({ anew: true }));
  }

  async pay(price: number): Promise<void> {
    const fields = { contentKind: 'live', contentId: this.roomId, unlockKind: 'coins', price } as const;
    const payment = {
      key: `room ${this.roomId}`,
      shownPrice: price,
      signal: this.scope.signal,
      presentPrice: () => this.reloadPrice(),
      pay: () => this.rooms.payEntry(this.roomId),
    };
    await measureLoadTime(this.telemetry.openTrackRun('unlock', { fields }), () =>
      this.wallet.payOnce(payment),
    );
    const before = this.stateHolder.peek();
    this.stateHolder.value = { kind: 'open', host: 'host' in before ? before.host : undefined };
    void this.load();
  }

  release(): void {
    this.scope.release();
  }

  private async reloadPrice(): Promise<number | 'paid'> {
    const turn = this.loads.begin();
    try {
      const record = await this.rooms.refreshRecord(this.roomId);
      if (turn.current) this.stateHolder.value = stateOf(record);
      return record.entryPrice ?? 'paid';
    } catch (error) {
      if (isRefusal(error) && turn.current)
        this.stateHolder.value = { kind: 'closed', message: error.message };
      throw error;
    }
  }
}

function stateOf({ entryPrice, owner: host }: PlaybackRecord): DoorState {
  return entryPrice === null ? { kind: 'open', host } : { kind: 'priced', price: entryPrice, host };
}
