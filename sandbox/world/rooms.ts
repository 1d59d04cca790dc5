import { Emitter } from '#core/emitter.ts';
import { EffectKind } from '#data/media_ref.ts';
import { ACCOUNTS } from './accounts.ts';
import { GivenCoins } from './given_coins.ts';
import type { MediaLibrary, Picture } from './media_library.ts';
import type { People, Person } from './people.ts';
import { seededRandom } from './random.ts';
import {
  callGifts,
  type GiftDetails,
  type GiftShow,
  giftDetails,
  seededGifts,
  waitingGift,
} from './seeds/gifts.ts';
import { roomLines, seededRooms } from './seeds/rooms.ts';

export interface Gift {
  readonly id: number;
  readonly name: string;
  readonly iconUrl: string;
  /** In coins. */
  readonly price: number;
  /** Can be given only during a contest of two hosts. */
  readonly forContests: boolean;
  /** Counts for the tasks of rooms. */
  readonly isTask: boolean;
  readonly details?: GiftDetails;
  readonly effect?: { readonly kind: EffectKind; readonly url: string };
}

export interface RoomLine {
  readonly id: number;
  /** Null for lines of the service. */
  readonly person: Person | null;
  readonly text: string;
  readonly at: Date;
  /** The person whom the line mentions. */
  readonly to?: Person;
  /** The link of a line of the service. */
  readonly link?: string;
}

export interface Room {
  readonly id: string;
  readonly host: Person;
  title: string;
  readonly category: string;
  readonly cover: Picture;
  readonly openedAt: Date;
  readonly audience: Set<Person>;
  /** The latest lines, the oldest first. */
  readonly lines: RoomLine[];
  /** Coins received as gifts since the room opened. */
  readonly coins: number;
  /** The people who gave them. */
  readonly givers: GivenCoins;
}

export type RoomEvent =
  | { readonly kind: 'arrived' | 'left'; readonly room: Room; readonly person: Person }
  | { readonly kind: 'said'; readonly room: Room; readonly line: RoomLine }
  | {
      readonly kind: 'gift';
      readonly room: Room;
      readonly person: Person;
      /** The receiver: the host, or in a call either person. */
      readonly to: Person;
      readonly gift: Gift;
      readonly count: number;
      /** The gift may be one of a quick series. */
      readonly combo: boolean;
    }
  | { readonly kind: 'opened' | 'closed'; readonly room: Room };

interface GiftOptions {
  readonly combo?: boolean;
  /** The receiver. Defaults to the host. */
  readonly to?: Person;
}

const MAX_KEPT_LINES = 200;

function newRoom(room: Omit<Room, 'lines' | 'coins' | 'givers'>): Room {
  const givers = new GivenCoins();
  return {
    ...room,
    lines: [],
    givers,
    get coins() {
      return givers.total;
    },
  };
}

function effectOf(media: MediaLibrary, picture: string, show: GiftShow): Gift['effect'] {
  if (show === 'picture' || show === 'lowPicture')
    return { kind: EffectKind[show], url: media.giftUrl(picture) };
  const kind = show === 'mp4' ? EffectKind.video : EffectKind.movie;
  return { kind, url: media.giftUrl(picture, show) };
}

/** The live rooms with their visitors, lines and gifts, and the rooms of private calls. */
export class Rooms {
  /** The open rooms, except those of calls. */
  readonly all: Room[];
  readonly gifts: readonly Gift[];
  /** The rooms of private calls, which appear in no list, with the two people. */
  private readonly ofCalls = new Map<Room, readonly Person[]>();
  /** The closing time of each closed room, by id. */
  readonly closedAt = new Map<string, Date>();
  readonly happened = new Emitter<RoomEvent>();
  /** The hosts whose rooms a person has hidden. */
  private readonly hidden = new Map<Person, Set<Person>>();
  private lastLine = 0;
  private lastCall = 0;

  constructor({ all: people }: People, media: MediaLibrary, now = new Date()) {
    const random = seededRandom(23);
    const oneOf = <T>(items: readonly T[]) => items[Math.floor(random() * items.length)]!;
    this.gifts = [...seededGifts, ...callGifts, waitingGift].map(([picture, name, price, show], at) => ({
      id: 101 + at,
      forContests: price > 0 && at >= seededGifts.length,
      isTask: picture === 'lantern',
      details: at < seededGifts.length ? giftDetails[picture] : undefined,
      name,
      price,
      iconUrl: media.giftUrl(picture),
      effect: show && effectOf(media, picture, show),
    }));
    this.all = seededRooms.map(({ host, hasCover = true, ...room }, at) =>
      newRoom({
        ...room,
        id: String(9001 + at),
        host: people[host]!,
        cover: hasCover ? media.hostCover(host) : { url: '', width: 0, height: 0 },
        openedAt: new Date(now.getTime() - Math.floor(random() * 90) * 60_000),
        audience: new Set(people.filter((person) => person !== people[host] && random() < 0.3)),
      }),
    );
    for (const { audience, givers } of this.all) {
      for (const person of audience) if (random() < 0.5) givers.add(person, Math.floor(random() ** 3 * 5000));
    }
    const visitors = people.slice(ACCOUNTS); // people with accounts must not find lines they never said
    for (const room of this.all) {
      const talkers = visitors.filter((person) => room.audience.has(person));
      for (let left = 12; left > 0; left--) {
        this.say(room, oneOf(talkers), oneOf(roomLines), {
          at: new Date(now.getTime() - left * 9000),
        });
      }
      for (const person of people.slice(0, ACCOUNTS)) room.audience.delete(person); // they enter by themselves
    }
  }

  find(id: string): Room | undefined {
    return [...this.all, ...this.ofCalls.keys()].find((room) => room.id === id);
  }

  /** The rooms recommended to a person, without those of hidden hosts. */
  shownTo(person: Person): Room[] {
    return this.ofOthers(person).filter(({ host }) => !this.hidden.get(person)?.has(host));
  }

  /** All rooms except the person's own. */
  ofOthers(person: Person): Room[] {
    return this.all.filter(({ host }) => host !== person);
  }

  hide(person: Person, host: Person): void {
    this.hidden.set(person, new Set([...(this.hidden.get(person) ?? []), host]));
  }

  /** The possible receivers of gifts: the host, in a call both people. */
  takersIn(room: Room): readonly Person[] {
    return this.ofCalls.get(room) ?? [room.host];
  }

  hostedBy(host: Person): Room | undefined {
    return this.all.find((room) => room.host === host);
  }

  openForCall(host: Person, people: readonly Person[]): Room {
    const room = newRoom({
      id: `call-${++this.lastCall}`,
      host,
      title: host.name,
      category: '',
      cover: { url: host.avatarUrl, width: 1, height: 1 },
      openedAt: new Date(),
      audience: new Set(people),
    });
    this.ofCalls.set(room, people);
    this.happened.emit({ kind: 'opened', room });
    return room;
  }

  endCall(room: Room): void {
    this.ofCalls.delete(room);
    this.happened.emit({ kind: 'closed', room });
  }

  arrive(room: Room, person: Person): void {
    if (room.audience.has(person)) return;
    room.audience.add(person);
    this.happened.emit({ kind: 'arrived', room, person });
  }

  leave(room: Room, person: Person): void {
    if (room.audience.delete(person)) this.happened.emit({ kind: 'left', room, person });
  }

  say(
    room: Room,
    person: Person | null,
    text: string,
    { at = new Date(), ...more }: Partial<Pick<RoomLine, 'at' | 'to' | 'link'>> = {},
  ): RoomLine {
    const line = { id: ++this.lastLine, person, text, at, ...more };
    room.lines.push(line);
    if (room.lines.length > MAX_KEPT_LINES) room.lines.shift();
    this.happened.emit({ kind: 'said', room, line });
    return line;
  }

  /** Pays for a gift and gives it. Returns false, and changes nothing, if the coins do not suffice. */
  give(
    room: Room,
    person: Person,
    gift: Gift,
    count = 1,
    { combo = false, to = room.host }: GiftOptions = {},
  ): boolean {
    const price = gift.price * count;
    if (person.coins < price) return false;
    person.coins -= price;
    this.show(room, person, gift, count, { combo, to });
    return true;
  }

  /** Shows a gift to everyone in the room, without payment. */
  show(
    room: Room,
    person: Person,
    gift: Gift,
    count: number,
    { combo = false, to = room.host }: GiftOptions = {},
  ): void {
    room.givers.add(person, gift.price * count);
    this.happened.emit({ kind: 'gift', room, person, to, gift, count, combo });
  }

  close(room: Room): void {
    this.all.splice(this.all.indexOf(room), 1);
    this.closedAt.set(room.id, new Date());
    this.happened.emit({ kind: 'closed', room });
  }
}
