import type { Person } from './people.ts';
import type { Gift } from './rooms.ts';

/** Gifts that somebody has already, and need not buy. */
export interface BagItem {
  readonly gift: Gift;
  count: number;
  readonly note?: string;
  readonly expiresAt?: Date;
}

const HOUR = 3_600_000;

/** What each person keeps in their bag. It begins with a welcome. */
export class Bags {
  private readonly items = new Map<Person, BagItem[]>();

  constructor(private readonly gifts: readonly Gift[]) {}

  of(person: Person): readonly BagItem[] {
    const known = this.items.get(person);
    if (known) return known;
    const [rose, candy, , tea, crane, lantern] = this.gifts as [Gift, Gift, Gift, Gift, Gift, Gift];
    const later = (hours: number) => new Date(Date.now() + hours * HOUR);
    const welcome: BagItem[] = [
      { gift: rose, count: 12 },
      { gift: lantern, count: 1, note: '欢迎来到廊灯。把第一盏灯送给喜欢的人吧。', expiresAt: later(20) },
      { gift: tea, count: 3, expiresAt: later(75) },
      { gift: crane, count: 2, expiresAt: later(240) },
      { gift: candy, count: 30 },
    ];
    this.items.set(person, welcome);
    return welcome;
  }

  /** So many leave the bag; nothing when there are fewer. */
  take(person: Person, giftId: number, count: number): Gift | undefined {
    const item = this.of(person).find(({ gift }) => gift.id === giftId);
    if (!item || count < 1 || item.count < count) return undefined;
    item.count -= count;
    this.items.set(
      person,
      this.of(person).filter((one) => one.count > 0),
    );
    return item.gift;
  }
}
