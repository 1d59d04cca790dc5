import type { Person } from '../world/people.ts';

const KEPT_NEWS = 500;

type NewsKind = 'gift' | 'arrival' | 'departure' | 'event';

/** What a room's server keeps of one room, for those who ask what they have not heard yet. */
export class RoomLog {
  /** When each visitor asked last, in milliseconds since the start. */
  readonly visits = new Map<Person, number>();
  open = true;

  private readonly news: { number: number; kind: NewsKind; json: object }[] = [];
  private count = 1;

  /** The number of the latest news; never zero, with which whoever comes begins. */
  get latest(): number {
    return this.count;
  }

  add(kind: NewsKind, json: object): void {
    this.news.push({ number: ++this.count, kind, json });
    if (this.news.length > KEPT_NEWS) this.news.shift();
  }

  /** In the order in which it happened. */
  after(number: number, kind: NewsKind): object[] {
    return this.news.filter((one) => one.kind === kind && one.number > number).map(({ json }) => json);
  }
}
