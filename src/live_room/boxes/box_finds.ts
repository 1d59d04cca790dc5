import { RateGate } from '#core/rate_gate.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import type { BoxFind } from '#data/rooms/room_lists.ts';
import type { RoomRequests } from '../state/room_requests.ts';

const RELOAD_MS = 2000;

/** The latest finds from a room's boxes. */
export class BoxFinds {
  private readonly scope = new Scope();
  private readonly rowsHolder = this.scope.own(new ValueHolder<readonly BoxFind[] | null>(null));
  private readonly gate = new RateGate(RELOAD_MS);

  /** Null until loaded. */
  readonly rows: ReadonlySignal<readonly BoxFind[] | null> = this.rowsHolder;

  constructor(
    private readonly requests: Pick<RoomRequests, 'boxFinds'>,
    private readonly hostId: UserId,
  ) {}

  /** Loads the finds unless there are some already. */
  load(): void {
    if (!this.rows.peek()?.length) this.reload();
  }

  /** Ignores repeated calls within two seconds. On failure the last rows stay. */
  reload(): void {
    if (!this.gate.pass()) return;
    this.requests.boxFinds(this.hostId).then(
      (rows) => {
        this.rowsHolder.value = rows;
      },
      () => {},
    );
  }

  release(): void {
    this.scope.release();
  }
}
