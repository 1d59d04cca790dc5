import type { AccountStateStore } from '#account/account_state_store.ts';
import type { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import { compareUserRank, isNotableUser, type UserInfo } from '#data/people/user_info.ts';
import { DisplaySlotQueue } from '#gifts/animation/display_slot_queue.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';

/** One banner on its way along a lane. */
interface LaneItem {
  readonly user: UserInfo;
  readonly lane: number;
  readonly number: number;
}

export const RUN_MS = 5000;
const LANES = 3;
/** A new banner starts in a lane only after this time, so that two never overlap. */
const LANE_BUSY_MS = 1500;
const RETRY_MS = 1600;
const FEW = 3;
const MAX_AT_ONCE = 6;
/** When more guests wait, the oldest are dropped: in a busy room they would come later and later. */
const MAX_WAITING = 12;
/** Viewers who have entrance prompts off see only guests above this grade. */
const GREAT_GRADE = 9;
/** An effect plays beside its banner, or not at all. */
const EFFECT = { displayMs: 2500, timeoutMs: 1500, priority: 0, repeats: 1, maxWaitMs: RUN_MS };
/** How long arrivals wait for the room's settings before they are shown anyway. */
const SETTINGS_TIMEOUT_MS = 5000;

/** Shows entrance banners of notable guests, three at a time. */
export class EntranceLanes {
  private readonly scope = new Scope();
  private readonly itemsHolder = this.scope.own(new ValueHolder<readonly LaneItem[]>([]));
  private readonly busySince: number[] = Array(LANES).fill(Number.NEGATIVE_INFINITY);
  private pending: readonly UserInfo[] = [];
  private retry: (() => void) | undefined;
  private count = 0;
  private readonly answered: Promise<unknown>;

  readonly items: ReadonlySignal<readonly LaneItem[]> = this.itemsHolder;
  /** Entrance effects have their own queue: gifts do not delay them, and each plays beside its banner. */
  readonly effects = this.scope.own(new DisplaySlotQueue());

  constructor(
    private readonly room: Pick<RoomStateHolder, 'worker' | 'entry'>,
    private readonly account: Pick<AccountStateStore, 'accountRecord'>,
    private readonly catalogue: Pick<MaterialCatalogStore, 'catalogue'>,
    /** Guests who arrive while the lanes are hidden are never shown. */
    private readonly outOfSight: () => boolean = () => false,
  ) {
    const patience = AbortSignal.any([this.scope.signal, AbortSignal.timeout(SETTINGS_TIMEOUT_MS)]);
    this.answered = waitForValue(room.entry, patience).catch(() => null); // without an answer, everybody is shown
    this.scope.own(
      room.worker.updates.listen(({ arrivals, late }) => {
        if (arrivals && !late) void this.enqueue(arrivals);
      }),
    );
  }

  /** Takes away a banner that has passed. */
  drop(item: LaneItem): void {
    const items = this.itemsHolder.peek();
    if (items.includes(item)) this.itemsHolder.value = items.filter((one) => one !== item);
  }

  release(): void {
    this.scope.release();
  }

  private async enqueue(arrivals: readonly UserInfo[]): Promise<void> {
    if (!this.room.entry.peek()) await this.answered;
    if (this.scope.released || this.room.entry.peek()?.effectsOff) return;
    const notable = arrivals.filter((user) => isNotableUser(user) && this.isEntrantVisibleToViewer(user));
    const chosen = notable.length > FEW ? [...notable].sort(compareUserRank).slice(0, MAX_AT_ONCE) : notable;
    if (chosen.length === 0) return;
    this.pending = [...this.pending, ...chosen].slice(-MAX_WAITING);
    this.placePendingItemsInLanes();
  }

  private isEntrantVisibleToViewer({ id, grade }: UserInfo): boolean {
    if (this.outOfSight()) return false;
    const viewer = this.account.accountRecord.peek();
    if (!viewer?.promptsOff || viewer.id === id) return true;
    return (grade ?? 0) > Math.max(viewer.grade ?? 0, GREAT_GRADE);
  }

  private placePendingItemsInLanes(): void {
    const now = performance.now();
    const placed: UserInfo[] = [];
    for (const user of this.pending) {
      const lane = this.pickFreeLane(now);
      if (lane === null) break;
      this.startLaneItem(now, lane, user);
      placed.push(user);
    }
    this.pending = this.pending.slice(placed.length);
    const [first] = placed.filter((user) => (user.entranceEffectId ?? 0) >= 1).sort(compareUserRank);
    if (first) this.queueEntranceEffect(first.entranceEffectId);
    if (this.pending.length > 0) {
      this.retry ??= this.scope.every(RETRY_MS, () => this.placePendingItemsInLanes());
    } else if (this.retry) {
      this.scope.drop(this.retry);
      this.retry = undefined;
    }
  }

  /** The lane that has been idle for longest. */
  private pickFreeLane(now: number): number | null {
    const oldest = Math.min(...this.busySince);
    return now - oldest > LANE_BUSY_MS ? this.busySince.indexOf(oldest) : null;
  }

  private startLaneItem(now: number, lane: number, user: UserInfo): void {
    const item = { user, lane, number: ++this.count };
    this.busySince[lane] = now;
    this.itemsHolder.update((items) => [...items, item]);
    this.scope.after(RUN_MS, () => this.drop(item));
  }

  private queueEntranceEffect(effectId: number | null): void {
    const known = this.catalogue.catalogue.peek()?.entranceEffects.find(({ id }) => id === effectId);
    if (known?.effect) this.effects.insertItemSorted({ ...EFFECT, effect: known.effect });
  }
}
