import type { Person } from './people.ts';
import type { Series, SeriesClip } from './series.ts';

/** The plays, likes and purchases of series. */
export class SeriesAudience {
  private readonly likes = new Map<number, Set<Person>>();
  private readonly plays = new Map<number, number>();
  /** The buyers of single clips, by clip number, and of whole series, by series id. */
  private readonly paid = new Map<number | string, Set<Person>>();

  likesOf(clip: SeriesClip): Set<Person> {
    return setAt(this.likes, clip.id);
  }

  likeCountOf(clip: SeriesClip): number {
    return (isSeeded(clip) ? clip.id % 40 : 0) + this.likesOf(clip).size;
  }

  playsOf(clip: SeriesClip): number {
    return this.plays.get(clip.id) ?? (isSeeded(clip) ? clip.id * 137 : 0);
  }

  play(clip: SeriesClip): void {
    this.plays.set(clip.id, this.playsOf(clip) + 1);
  }

  /** The first clips are free. The next one is free for a limited time. */
  accessTo(series: Series, clip: SeriesClip, person: Person) {
    const at = series.clips.indexOf(clip);
    const free = at < series.freeClips || series.clipPrice === 0;
    const limited = at === series.freeClips;
    const bought = setAt(this.paid, series.id).has(person) || setAt(this.paid, clip.id).has(person);
    const open = free || (limited && !series.limitedIsOver);
    return { free, limited, unlocked: open || bought || series.owner === person };
  }

  /** Buys a clip or a whole series. Returns false if the coins do not suffice. */
  buy({ id }: SeriesClip | Series, price: number, person: Person): boolean {
    const buyers = setAt(this.paid, id);
    if (buyers.has(person)) return true;
    if (person.coins < price) return false;
    person.coins -= price;
    buyers.add(person);
    return true;
  }
}

/** Whether the clip exists from the start, and so already has plays and likes. */
const isSeeded = ({ shownFrom }: SeriesClip) => shownFrom === 0;

function setAt<K>(sets: Map<K, Set<Person>>, key: K): Set<Person> {
  const found = sets.get(key) ?? new Set();
  sets.set(key, found);
  return found;
}
