import type { WalletStore } from '#account/coins/wallet_store.ts';
import type { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { Events } from '#core/emitter.ts';
import { latestOnly } from '#core/latest_only.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { PlaybackRecord } from '#data/posts/playback_record.ts';
import { type SharedVideo, videoOfRoom } from '#media/video/shown_player.ts';
import { type GatewayError, isRefusal } from '#net/gateway.ts';
import { measureLoadTime } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';

export type Door =
  /** The service has not answered yet. */
  | { readonly kind: 'opening' }
  | { readonly kind: 'open'; readonly host?: UserProfile }
  | { readonly kind: 'priced'; readonly price: number; readonly host: UserProfile }
  | { readonly kind: 'closed'; readonly message: string };

type Rooms = Pick<RemovableListState, 'fetchCachedRecord'>;

interface AskOptions {
  readonly signal: AbortSignal;
  /** Emits when the network is back. */
  readonly restored?: Events;
  /** Called after each try without an answer. */
  readonly onFailure?: () => void;
}

/** Loads a room's record, or the service's refusal. Retries until there is an answer. */
function askForRoom(
  rooms: Rooms,
  roomId: string,
  { onFailure, ...options }: AskOptions,
): Promise<PlaybackRecord | GatewayError> {
  const ask = () =>
    rooms.fetchCachedRecord(roomId).catch((error: unknown) => {
      if (isRefusal(error)) return error;
      onFailure?.();
      throw error;
    });
  return retryLoad(ask, options);
}

/** Finds the video of a room. Null when the person has to pay first, or cannot enter. */
export async function findVideoOfRoom(...asked: Parameters<typeof askForRoom>): Promise<SharedVideo | null> {
  const room = await askForRoom(...asked);
  return room instanceof Error ? null : videoOfRoom(room);
}

/**
 * Whether a room is open, paid or closed for the person. Counts as open while the service cannot be reached: the
 * room itself then tells that.
 */
export class RoomDoor {
  private readonly scope = new Scope();
  private readonly loads = this.scope.own(latestOnly());
  private readonly doorHolder = this.scope.own(new ValueHolder<Door>({ kind: 'opening' }));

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
    const onFailure = () => {
      if (turn.current && this.doorHolder.peek().kind === 'opening') this.doorHolder.value = { kind: 'open' };
    };
    const options = { signal: turn.signal, restored: this.restored, onFailure };
    const answer = await askForRoom(this.rooms, this.roomId, options).catch(() => null);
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
    const before = this.doorHolder.peek();
    this.doorHolder.value = { kind: 'open', host: before.kind === 'priced' ? before.host : undefined };
    void this.load();
  }

  release(): void {
    this.scope.release();
  }
}

function doorOf(answer: PlaybackRecord | GatewayError): Door {
  if (answer instanceof Error) return { kind: 'closed', message: answer.message };
  const { entryPrice, owner } = answer;
  return entryPrice === null
    ? { kind: 'open', host: owner }
    : { kind: 'priced', price: entryPrice, host: owner };
}
