import type { Person } from './people.ts';
import type { Series, SeriesClip } from './series.ts';

/** Who has watched, liked and paid for what. */
export class SeriesAudience {
  private readonly likes = new Map<number, Set<Person>>();
  private readonly plays = new Map<number, number>();
  /** Clips by their number, whole series by their id. */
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

  /** The first clips are free, and the one after them is for the time being. */
  accessTo(series: Series, clip: SeriesClip, person: Person) {
    const at = series.clips.indexOf(clip);
    const free = at < series.freeClips || series.clipPrice === 0;
    const limited = at === series.freeClips;
    const bought = setAt(this.paid, series.id).has(person) || setAt(this.paid, clip.id).has(person);
    const open = free || (limited && !series.seed?.limitedIsOver);
    return { free, limited, unlocked: open || bought || series.owner === person };
  }

  /** Without a clip the whole series. False when the coins do not reach. */
  buy(series: Series, clip: SeriesClip | undefined, person: Person): boolean {
    const buyers = setAt(this.paid, clip?.id ?? series.id);
    const price = clip ? series.clipPrice : series.wholePrice;
    if (buyers.has(person)) return true;
    if (person.coins < price) return false;
    person.coins -= price;
    buyers.add(person);
    return true;
  }
}

/** It was there when the world began, so many have seen it. */
const isSeeded = ({ shownFrom }: SeriesClip) => shownFrom === 0;

function setAt<K>(sets: Map<K, Set<Person>>, key: K): Set<Person> {
  const found = sets.get(key) ?? new Set();
  sets.set(key, found);
  return found;
}
