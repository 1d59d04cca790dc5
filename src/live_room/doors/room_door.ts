import type { RemovableListState } from '#account/removable_list_state.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { PlaybackRecord } from '#data/playback_record.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { isRefusal } from '#net/gateway.ts';
import { measureLoadTime } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';

export type Door =
  | { readonly kind: 'open' }
  | { readonly kind: 'priced'; readonly price: number; readonly host: UserProfile }
  | { readonly kind: 'closed'; readonly message: string };

/** What stands between the person and a room. As long as nothing is known of it, the door is open. */
export class RoomDoor {
  private readonly scope = new Scope();
  private readonly current = this.scope.own(new ValueHolder<Door>({ kind: 'open' }));

  readonly door: ReadonlySignal<Door> = this.current;

  constructor(
    private readonly rooms: Pick<RemovableListState, 'fetchCachedRecord' | 'payEntry'>,
    private readonly roomId: string,
    private readonly telemetry: Pick<Telemetry, 'openTrackRun'>,
  ) {}

  async look(): Promise<void> {
    const door = await this.rooms.fetchCachedRecord(this.roomId).then(doorOf, doorAfter);
    if (!this.scope.released) this.current.value = door;
  }

  async pay(price: number): Promise<void> {
    const fields = { contentKind: 'live', contentId: this.roomId, unlockKind: 'coins', price } as const;
    try {
      await measureLoadTime(this.telemetry.openTrackRun('unlock', { fields }), () =>
        this.rooms.payEntry(this.roomId),
      );
    } catch (error) {
      if (isRefusal(error) || !(await this.isPaid())) throw error;
    }
    await this.look();
  }

  release(): void {
    this.scope.release();
  }

  /** When the answer to a payment was lost, the room itself tells whether it has come. */
  private isPaid(): Promise<boolean> {
    return this.rooms.fetchCachedRecord(this.roomId).then(
      ({ entryPrice }) => entryPrice === null,
      () => false,
    );
  }
}

function doorOf({ entryPrice, owner }: PlaybackRecord): Door {
  return entryPrice === null ? { kind: 'open' } : { kind: 'priced', price: entryPrice, host: owner };
}

/** A lost connection closes no room. */
function doorAfter(error: unknown): Door {
  return isRefusal(error) ? { kind: 'closed', message: error.message } : { kind: 'open' };
}
