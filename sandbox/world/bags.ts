import { CALL_CARD, NAME_CARD } from '#data/gifts/owned_item.ts';
import type { MediaLibrary } from './media_library.ts';
import type { Person } from './people.ts';
import type { Gift } from './rooms.ts';

/** An item that a person owns. */
export interface BagItem {
  readonly id: number;
  readonly name: string;
  readonly iconUrl: string;
  /** 1 for a gift. */
  readonly kind: number;
  count: number;
  readonly note?: string;
  readonly expiresAt?: Date;
}

/** The item kind of a lantern piece. `PIECES_PER_LANTERN` of them make a whole lantern. */
export const LANTERN_PIECE = 21;
export const PIECES_PER_LANTERN = 10;

const HOUR = 3_600_000;

/** The bags of all people. Each starts with some welcome items. */
export class Bags {
  private readonly items = new Map<Person, BagItem[]>();

  constructor(
    private readonly gifts: readonly Gift[],
    private readonly media: MediaLibrary,
  ) {}

  of(person: Person): readonly BagItem[] {
    const known = this.items.get(person);
    if (known) return known;
    const [rose, candy, , tea, crane, lantern] = this.gifts as [Gift, Gift, Gift, Gift, Gift, Gift];
    const gift = ({ id, name, iconUrl }: Gift) => ({ id, name, iconUrl, kind: 1 });
    const later = (hours: number) => new Date(Date.now() + hours * HOUR);
    const nameCard = { id: 501, name: '改名卡', iconUrl: this.media.giftUrl('star'), kind: NAME_CARD };
    const welcome: BagItem[] = [
      { ...gift(rose), count: 12 },
      {
        ...gift(lantern),
        count: 1,
        note: '欢迎来到廊灯。把第一盏灯送给喜欢的人吧。',
        expiresAt: later(20),
      },
      { ...gift(tea), count: 3, expiresAt: later(75) },
      { ...gift(crane), count: 2, expiresAt: later(240) },
      { ...gift(candy), count: 30 },
      { ...nameCard, count: 2, note: '换一个新名字，大家马上就能看到。' },
      {
        id: 503,
        name: '连麦卡',
        iconUrl: this.media.giftUrl('firework'),
        kind: CALL_CARD,
        count: 1,
        note: '主播接听连麦的时候，用它看看价钱，再决定要不要邀请。',
        expiresAt: later(120),
      },
      {
        id: 502,
        name: '灯笼碎片',
        iconUrl: lantern.iconUrl,
        kind: LANTERN_PIECE,
        count: 7,
        note: '集齐十片，就是一盏廊灯。',
      },
    ];
    this.items.set(person, welcome);
    return welcome;
  }

  /** The person's items of a kind, if any are left. */
  ofKind(person: Person, kind: number): BagItem | undefined {
    return this.of(person).find((item) => item.kind === kind);
  }

  /** Takes items out of the bag. Returns false if there are too few. */
  take(person: Person, id: number, count: number): boolean {
    const item = this.of(person).find((one) => one.id === id);
    if (!item || count < 1 || item.count < count) return false;
    item.count -= count;
    this.items.set(
      person,
      this.of(person).filter((one) => one.count > 0),
    );
    return true;
  }
}
