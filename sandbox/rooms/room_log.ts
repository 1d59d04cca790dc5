import type { Person } from '../world/people.ts';

const MAX_KEPT_EVENTS = 500;

type NewsKind = 'gift' | 'arrival' | 'departure' | 'event';

/** The recent events of a room, from which each visitor gets those they do not know yet. */
export class RoomLog {
  /** The time of each visitor's last poll, in milliseconds since the start. */
  readonly visits = new Map<Person, number>();
  open = true;

  private readonly news: { number: number; kind: NewsKind; json: object }[] = [];
  private count = 1;

  /** The number of the latest event. Never 0, which new visitors send. */
  get latest(): number {
    return this.count;
  }

  add(kind: NewsKind, json: object): void {
    this.news.push({ number: ++this.count, kind, json });
    if (this.news.length > MAX_KEPT_EVENTS) this.news.shift();
  }

  /** The events of a kind after a number, the oldest first. */
  after(number: number, kind: NewsKind): object[] {
    return this.news.filter((one) => one.kind === kind && one.number > number).map(({ json }) => json);
  }
}
