import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import type { UserProfile } from '#data/people/user_profile.ts';

export const ENTRANCE_MS = 200;
export const EXIT_MS = 160;
const FRAME_MS = 17;
/** When more combos wait, the oldest are dropped. */
const MAX_WAITING = 50;
/** Larger counts start at 1 and count up. */
const MAX_PLAIN_COUNT = 10;

/** A number of equal gifts from one person. */
export interface GiftComboItem {
  readonly sender: UserProfile;
  readonly gift: Pick<ContentItem, 'id' | 'name' | 'pictureUrl' | 'price'>;
  readonly count: number;
}

export interface GiftComboSlot {
  readonly item: GiftComboItem;
  /** The count shown at the moment. */
  readonly shownCount: number;
  readonly phase: 'entering' | 'shown' | 'leaving';
}

const isSameCombo = (a: GiftComboItem, b: GiftComboItem) =>
  a.sender.id === b.sender.id && a.gift.id === b.gift.id;

/** How long a combo stays visible. More valuable ones stay longer. */
export function displayMsOf({ gift, count }: GiftComboItem): number {
  const value = gift.price * count;
  if (value < 20) return 1600;
  if (value < 2000) return 2400;
  if (value < 10_000) return 3200;
  if (value < 20_000) return 4000;
  return 5000;
}

/** One of the two places for banners. Only one timer runs at a time. */
class Lane {
  private readonly scope = new Scope();
  private readonly slotHolder = new ValueHolder<GiftComboSlot | null>(null);
  private cancel = () => {};
  readonly slot: ReadonlySignal<GiftComboSlot | null> = this.slotHolder;

  constructor(
    private readonly isStill: () => boolean,
    private readonly emptied: () => void,
  ) {}

  holds(item: GiftComboItem): boolean {
    const slot = this.slotHolder.peek();
    return slot !== null && isSameCombo(slot.item, item);
  }

  enter(item: GiftComboItem): void {
    const still = this.isStill();
    const shownCount = item.count > MAX_PLAIN_COUNT && !still ? 1 : item.count;
    this.slotHolder.value = { item, shownCount, phase: still ? 'shown' : 'entering' };
    if (still) this.stay();
    else this.next(ENTRANCE_MS, () => this.settle());
  }

  /** Adds gifts to the shown combo. A banner that was leaving comes back. */
  add(count: number): void {
    const slot = this.slotHolder.peek();
    if (!slot) return;
    const item = { ...slot.item, count: slot.item.count + count };
    const crossed = slot.item.count <= MAX_PLAIN_COUNT && item.count > MAX_PLAIN_COUNT;
    const waits = slot.phase === 'entering' && slot.shownCount === 1 && item.count > MAX_PLAIN_COUNT;
    const shownCount = !this.isStill() && (crossed || waits) ? 1 : item.count;
    if (slot.phase === 'entering') {
      this.slotHolder.value = { item, shownCount, phase: 'entering' };
      return;
    }
    this.slotHolder.value = { item, shownCount, phase: 'shown' };
    if (shownCount === item.count) this.stay();
    else this.next(FRAME_MS, () => this.settle());
  }

  release(): void {
    this.scope.release();
  }

  /** Shows the full count. */
  private settle(): void {
    this.slotHolder.update((slot) => slot && { ...slot, shownCount: slot.item.count, phase: 'shown' });
    this.stay();
  }

  private stay(): void {
    const slot = this.slotHolder.peek();
    if (slot) this.next(displayMsOf(slot.item), () => this.leave());
  }

  private leave(): void {
    this.slotHolder.update((slot) => slot && { ...slot, phase: 'leaving' });
    this.next(this.isStill() ? 0 : EXIT_MS, () => {
      this.slotHolder.value = null;
      this.emptied();
    });
  }

  private next(ms: number, step: () => void): void {
    this.scope.drop(this.cancel);
    this.cancel = this.scope.after(ms, step);
  }
}

/** Shows who gives which gift, in two places. Gifts of one combo add up; other combos wait for a free place. */
export class GiftComboSlots {
  private readonly scope = new Scope();
  private waiting: readonly GiftComboItem[] = [];
  private readonly lanes: readonly Lane[];
  readonly slots: readonly ReadonlySignal<GiftComboSlot | null>[];

  /** `isStill` returns true when nothing should move. */
  constructor(isStill: () => boolean) {
    this.lanes = [0, 1].map(() => this.scope.own(new Lane(isStill, () => this.fillFromQueue())));
    this.slots = this.lanes.map(({ slot }) => slot);
  }

  addGiftCombo(item: GiftComboItem): void {
    if (item.count <= 0 || this.scope.released) return;
    const shown = this.lanes.find((lane) => lane.holds(item));
    const free = this.lanes.find(({ slot }) => slot.peek() === null);
    if (shown) shown.add(item.count);
    else if (free) free.enter(item);
    else this.waiting = [...this.waiting, item].slice(-MAX_WAITING);
  }

  release(): void {
    this.scope.release();
  }

  private fillFromQueue(): void {
    while (this.waiting.length > 0 && this.lanes.some(({ slot }) => slot.peek() === null)) {
      const [next, ...others] = this.waiting;
      this.waiting = others;
      if (next) this.addGiftCombo(next);
    }
  }
}
