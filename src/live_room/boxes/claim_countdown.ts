import { effect } from '@preact/signals-core';
import { joinPending } from '#core/async_cache.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ClaimableItem } from '#data/rooms/room_events.ts';
import { isRefusal } from '#net/gateway.ts';
import type { RoomWorker } from '../connection/room_worker.ts';
import type { RoomRequests } from '../state/room_requests.ts';

export interface ClaimCountdownState {
  /** The earliest open box, or else the next one to open. Boxes whose claim was refused come last. */
  readonly item: ClaimableItem | null;
  /** Null once the box is open. */
  readonly secondsLeft: number | null;
}

/** Boxes that open later than this are ignored: the room announces them again in time. */
const SOON_MS = 60_000;
/** How long an open box can be claimed. */
const OPEN_MS = 60_000;

/** The boxes that a room hands out to everyone, with a countdown to the next one. */
export class ClaimCountdownHolder {
  private readonly scope = new Scope();
  private readonly stateHolder = this.scope.own(
    new ValueHolder<ClaimCountdownState>({ item: null, secondsLeft: null }),
  );
  /** Boxes whose time seems over stay here: the device's clock may be wrong until the service answers. */
  private items: readonly ClaimableItem[] = [];
  /** Ids of boxes whose claim the service refused. They come last, so that they do not block others. */
  private readonly refused = new Set<string>();
  private readonly claims = new Map<string, Promise<void>>();
  private ticker: (() => void) | null = null;

  readonly state: ReadonlySignal<ClaimCountdownState> = this.stateHolder;

  constructor(
    worker: Pick<RoomWorker, 'updates'>,
    private readonly requests: Pick<RoomRequests, 'claim'>,
    /** Milliseconds since the epoch. */
    private readonly serverTime: () => number,
  ) {
    this.scope.own(
      worker.updates.listen(({ claimables }) => {
        if (claimables) this.add(claimables);
      }),
    );
    this.scope.own(effect(() => this.recompute())); // again whenever the service's time is corrected
  }

  /** Claims a box, or joins a running claim. On failure the box stays and can be tried again. */
  claim({ itemId }: ClaimableItem): Promise<void> {
    return joinPending(this.claims, itemId, () => this.request(itemId));
  }

  release(): void {
    this.scope.release();
  }

  private async request(itemId: string): Promise<void> {
    try {
      await this.requests.claim(itemId);
      this.items = this.items.filter((item) => item.itemId !== itemId);
    } catch (error) {
      if (isRefusal(error)) this.refused.add(itemId);
      throw error;
    } finally {
      this.recompute();
    }
  }

  private add(claimables: readonly ClaimableItem[]): void {
    const known = new Set(this.items.map(({ itemId }) => itemId));
    const soon = this.serverTime() + SOON_MS;
    const isNew = ({ itemId, opensAt }: ClaimableItem) => !known.has(itemId) && opensAt < soon;
    this.items = [...this.items, ...claimables.filter(isNew)];
    this.recompute();
  }

  private recompute(): void {
    if (this.scope.released) return;
    const now = Math.floor(this.serverTime());
    const wasRefused = ({ itemId }: ClaimableItem) => Number(this.refused.has(itemId));
    const [item = null] = this.items
      .filter(({ opensAt }) => opensAt > now - OPEN_MS)
      .sort((one, other) => wasRefused(one) - wasRefused(other) || one.opensAt - other.opensAt);
    const left = item ? Math.ceil((item.opensAt - now) / 1000) : 0;
    this.stateHolder.value = { item, secondsLeft: left < 1 ? null : left };
    if (!item && this.ticker) {
      this.scope.drop(this.ticker);
      this.ticker = null;
    }
    if (item) this.ticker ??= this.scope.every(1000, () => this.recompute());
  }
}
