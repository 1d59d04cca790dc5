import { Emitter } from '#core/emitter.ts';
import type { MediaLibrary } from './media_library.ts';
import { seededRandom } from './random.ts';
import { maskedPeople, seededPeople } from './seeds/people.ts';

export interface Person {
  readonly id: string;
  /** The second id, which chats use. */
  readonly aliasId: string;
  name: string;
  /** Missing for new people, like the birthday. */
  gender?: 'female' | 'male';
  /** ISO date. */
  birthday?: string;
  city: string;
  signature: string;
  avatarUrl: string;
  coverUrl: string;
  /** What others see of the person in their room and in calls, in a loop. */
  filmUrl: string;
  /** The pictures on the person's profile page. */
  photoUrls: string[];
  level: number;
  coins: number;
  /** Tickets are free, and open some items. */
  tickets: number;
  online: boolean;
  /** Hides the person's name and picture from others. */
  masked: boolean;
  /** Also hides what the person wears while they are masked. */
  decorationsHidden: boolean;
  readonly joinedAt: Date;
}

interface Follow {
  readonly follower: Person;
  readonly followed: Person;
  readonly following: boolean;
}

/** All people, and who follows and blocks whom. */
export class People {
  readonly all: Person[] = [];
  readonly followChanged = new Emitter<Follow>();

  /** The people whom each person has blocked. */
  private readonly blocked = new Map<Person, Set<Person>>();
  /** The people whom each person follows, the latest last. */
  private readonly followed = new Map<Person, Set<Person>>();

  constructor(private readonly media: MediaLibrary) {
    const random = seededRandom(7);
    const oneOf = (count: number) => Math.floor(random() * count);
    const photoUrl = (nth: number) => media.photo(media.photoNames[nth % media.photoNames.length]!).url;
    for (const [number, [name, gender, birthday, city, signature]] of seededPeople.entries()) {
      const person = this.add(name);
      Object.assign(person, { gender, birthday, city, signature });
      person.avatarUrl = media.avatarUrl(number);
      person.coverUrl = photoUrl(number * 5);
      person.filmUrl = media.filmUrl(number);
      person.photoUrls = [1, 2, 3, 4].map((nth) => photoUrl(number * 11 + nth * 5));
      person.level = 1 + oneOf(40);
      person.coins = oneOf(9000);
      person.online = random() < 0.6;
    }
    for (const person of this.all) {
      for (let count = 4 + oneOf(14); count > 0; count--) {
        const other = this.all[oneOf(this.all.length)]!;
        if (other !== person) this.following(person).add(other);
      }
    }
    for (const { place, follows, decorationsHidden } of maskedPeople) {
      const person = Object.assign(this.all[place]!, { masked: true, decorationsHidden });
      for (const other of follows) this.following(person).add(this.all[other]!);
    }
  }

  /** Finds a person by id or alias id. */
  find(id: string): Person | undefined {
    return this.all.find((person) => person.id === id || person.aliasId === id);
  }

  /** Adds a new person with default values, which they can change. Both ids are made from the number. */
  add(name: string, number = this.all.length + 1): Person {
    const person: Person = {
      id: String(10_000 + number),
      aliasId: String(80_000_000 + number * 7919),
      name,
      city: '',
      signature: '',
      avatarUrl: this.media.newcomerUrl,
      coverUrl: this.media.photo('lake_dusk').url,
      filmUrl: this.media.video('sea_waves').url,
      photoUrls: [],
      level: 1,
      coins: 0,
      tickets: 3,
      online: true,
      masked: false,
      decorationsHidden: false,
      joinedAt: new Date(),
    };
    this.all.push(person);
    return person;
  }

  search(words: string): Person[] {
    const wanted = words.trim().toLowerCase();
    if (!wanted) return [];
    return this.all.filter(({ name, id }) => name.toLowerCase().includes(wanted) || id === wanted);
  }

  /** Returns whether this changed anything. */
  follow(follower: Person, followed: Person): boolean {
    const before = this.following(follower);
    if (follower === followed || before.has(followed)) return false;
    before.add(followed);
    this.followChanged.emit({ follower, followed, following: true });
    return true;
  }

  unfollow(follower: Person, followed: Person): boolean {
    if (!this.following(follower).delete(followed)) return false;
    this.followChanged.emit({ follower, followed, following: false });
    return true;
  }

  follows(follower: Person, followed: Person): boolean {
    return this.following(follower).has(followed);
  }

  /** The people whom the person follows, the latest first. */
  followedBy(person: Person): Person[] {
    return [...this.following(person)].reverse();
  }

  followersOf(person: Person): Person[] {
    return this.all.filter((other) => this.follows(other, person));
  }

  /** Also makes the blocked person unfollow. */
  block(person: Person, other: Person): void {
    this.blockedBy(person).add(other);
    this.unfollow(other, person);
  }

  unblock(person: Person, other: Person): void {
    this.blockedBy(person).delete(other);
  }

  blocks(person: Person, other: Person): boolean {
    return this.blockedBy(person).has(other);
  }

  /** The people whom the person has blocked, in order. */
  blockedBy(person: Person): Set<Person> {
    return setOf(this.blocked, person);
  }

  private following(person: Person): Set<Person> {
    return setOf(this.followed, person);
  }
}

function setOf(sets: Map<Person, Set<Person>>, person: Person): Set<Person> {
  const people = sets.get(person) ?? new Set();
  sets.set(person, people);
  return people;
}
