import type { WalletStore } from '#account/coins/wallet_store.ts';
import type { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { Events } from '#core/emitter.ts';
import { latestOnly } from '#core/latest_only.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { PlaybackRecord } from '#data/posts/playback_record.ts';
import { type GatewayError, isRefusal } from '#net/gateway.ts';
import { measureLoadTime } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';

export type Door =
  | { readonly kind: 'open' }
  | { readonly kind: 'priced'; readonly price: number; readonly host: UserProfile }
  | { readonly kind: 'closed'; readonly message: string };

type Rooms = Pick<RemovableListState, 'fetchCachedRecord'>;

/** Loads a room's record, or the service's refusal. Retries until there is an answer. */
export function askForRoom(
  rooms: Rooms,
  roomId: string,
  signal: AbortSignal,
  restored?: Events,
): Promise<PlaybackRecord | GatewayError> {
  const ask = () =>
    rooms.fetchCachedRecord(roomId).catch((error: unknown) => {
      if (isRefusal(error)) return error;
      throw error;
    });
  return retryLoad(ask, { signal, restored });
}

/** Whether a room is open, paid or closed for the person. Counts as open until the service answers. */
export class RoomDoor {
  private readonly scope = new Scope();
  private readonly loads = this.scope.own(latestOnly());
  private readonly doorHolder = this.scope.own(new ValueHolder<Door>({ kind: 'open' }));

  readonly door: ReadonlySignal<Door> = this.doorHolder;

  constructor(
    private readonly rooms: Rooms & Pick<RemovableListState, 'payEntry' | 'refreshRecord'>,
    private readonly roomId: string,
    private readonly wallet: Pick<WalletStore, 'payOnce'>,
    private readonly telemetry: Pick<Telemetry, 'openTrackRun'>,
    /** Emits when the network is back. */
    private readonly restored?: Events,
  ) {}

  /** Loads the door's state from the service. The last one stays until the answer. */
  async load(): Promise<void> {
    const turn = this.loads.begin();
    const answer = await askForRoom(this.rooms, this.roomId, turn.signal, this.restored).catch(() => null);
    if (answer && turn.current) this.doorHolder.value = doorOf(answer);
  }

  async pay(price: number): Promise<void> {
    const fields = { contentKind: 'live', contentId: this.roomId, unlockKind: 'coins', price } as const;
    const payment = {
      key: `room ${this.roomId}`,
      pay: () => this.rooms.payEntry(this.roomId),
      isOpen: async () => (await this.rooms.refreshRecord(this.roomId)).entryPrice === null,
    };
    await measureLoadTime(this.telemetry.openTrackRun('unlock', { fields }), () =>
      this.wallet.payOnce(payment),
    );
    this.doorHolder.value = { kind: 'open' };
    void this.load();
  }

  release(): void {
    this.scope.release();
  }
}

function doorOf(answer: PlaybackRecord | GatewayError): Door {
  if (answer instanceof Error) return { kind: 'closed', message: answer.message };
  const { entryPrice, owner } = answer;
  return entryPrice === null ? { kind: 'open' } : { kind: 'priced', price: entryPrice, host: owner };
}
