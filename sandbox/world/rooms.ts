import { Emitter } from '#core/emitter.ts';
import { EffectKind } from '#data/media_ref.ts';
import { ACCOUNTS } from './accounts.ts';
import { GivenCoins } from './given_coins.ts';
import type { MediaLibrary, Picture, Video } from './media_library.ts';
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
  /** Given only while two hosts call each other. */
  readonly forCalls: boolean;
  /** The rooms gather for it. */
  readonly isTask: boolean;
  readonly details?: GiftDetails;
  readonly effect?: { readonly kind: EffectKind; readonly url: string };
}

export interface RoomLine {
  readonly id: number;
  /** Null for what the service says itself. */
  readonly person: Person | null;
  readonly text: string;
  readonly at: Date;
  /** Whom it answers. */
  readonly to?: Person;
  /** Where the service's words lead. */
  readonly link?: string;
}

export interface Room {
  readonly id: string;
  readonly host: Person;
  title: string;
  readonly category: string;
  readonly cover: Picture;
  /** What the host sends, again and again. */
  readonly stream: Video;
  readonly openedAt: Date;
  readonly audience: Set<Person>;
  /** The last ones said, the oldest first. */
  readonly lines: RoomLine[];
  /** Coins received as gifts since the room opened. */
  readonly coins: number;
  /** By whom they were given. */
  readonly givers: GivenCoins;
}

export type RoomEvent =
  | { readonly kind: 'arrived' | 'left'; readonly room: Room; readonly person: Person }
  | { readonly kind: 'said'; readonly room: Room; readonly line: RoomLine }
  | {
      readonly kind: 'gift';
      readonly room: Room;
      readonly person: Person;
      /** The host or, in the room of a call, whoever is given something there. */
      readonly to: Person;
      readonly gift: Gift;
      readonly count: number;
      /** Others may follow closely. */
      readonly combo: boolean;
    }
  | { readonly kind: 'opened' | 'closed'; readonly room: Room };

interface GiftOptions {
  readonly combo?: boolean;
  /** The host when not said. */
  readonly to?: Person;
}

const KEPT_LINES = 200;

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

export class Rooms {
  /** Those that are open now. */
  readonly all: Room[];
  readonly gifts: readonly Gift[];
  /** Those of two people who call each other: they stand in no list. */
  private readonly ofCalls = new Map<Room, readonly Person[]>();
  /** When each room ended, by its id. */
  readonly closedAt = new Map<string, Date>();
  readonly happened = new Emitter<RoomEvent>();
  /** Whose rooms somebody does not want to see. */
  private readonly hidden = new Map<Person, Set<Person>>();
  private lastLine = 0;
  private lastCall = 0;

  constructor({ all: people }: People, media: MediaLibrary, now = new Date()) {
    const random = seededRandom(23);
    const oneOf = <T>(items: readonly T[]) => items[Math.floor(random() * items.length)]!;
    this.gifts = [...seededGifts, ...callGifts, waitingGift].map(([picture, name, price, show], at) => ({
      id: 101 + at,
      forCalls: price > 0 && at >= seededGifts.length,
      isTask: picture === 'lantern',
      details: at < seededGifts.length ? giftDetails[picture] : undefined,
      name,
      price,
      iconUrl: media.giftUrl(picture),
      effect: show && effectOf(media, picture, show),
    }));
    this.all = seededRooms.map(({ host, stream, ...room }, at) =>
      newRoom({
        ...room,
        id: String(9001 + at),
        host: people[host]!,
        cover: media.hostCover(host),
        stream: media.video(stream),
        openedAt: new Date(now.getTime() - Math.floor(random() * 90) * 60_000),
        audience: new Set(people.filter((person) => person !== people[host] && random() < 0.3)),
      }),
    );
    for (const { audience, givers } of this.all) {
      for (const person of audience) if (random() < 0.5) givers.add(person, Math.floor(random() ** 3 * 5000));
    }
    const visitors = people.slice(ACCOUNTS); // who signs in later is not to read what they never said
    for (const room of this.all) {
      const talkers = visitors.filter((person) => room.audience.has(person));
      for (let left = 12; left > 0; left--) {
        this.say(room, oneOf(talkers), oneOf(roomLines), {
          at: new Date(now.getTime() - left * 9000),
        });
      }
      for (const person of people.slice(0, ACCOUNTS)) room.audience.delete(person); // they come themselves
    }
  }

  find(id: string): Room | undefined {
    return [...this.all, ...this.ofCalls.keys()].find((room) => room.id === id);
  }

  /** What a list recommends to them: no host whom they have hidden. */
  shownTo(person: Person): Room[] {
    return this.ofOthers(person).filter(({ host }) => !this.hidden.get(person)?.has(host));
  }

  /** All but the person's own. */
  ofOthers(person: Person): Room[] {
    return this.all.filter(({ host }) => host !== person);
  }

  hide(person: Person, host: Person): void {
    this.hidden.set(person, new Set([...(this.hidden.get(person) ?? []), host]));
  }

  /** Who can be given something there: the host, and in a call the other one too. */
  takersIn(room: Room): readonly Person[] {
    return this.ofCalls.get(room) ?? [room.host];
  }

  hostedBy(host: Person): Room | undefined {
    return this.all.find((room) => room.host === host);
  }

  /** In which somebody presents themselves, or is seen in a call. */
  streamOf(person: Person): Video {
    const room = this.hostedBy(person) ?? this.all[Number(person.id) % this.all.length];
    return room!.stream;
  }

  openForCall(host: Person, people: readonly Person[]): Room {
    const room = newRoom({
      id: `call-${++this.lastCall}`,
      host,
      title: host.name,
      category: '',
      cover: { url: host.avatarUrl, width: 1, height: 1 },
      stream: this.streamOf(host),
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
    if (room.lines.length > KEPT_LINES) room.lines.shift();
    this.happened.emit({ kind: 'said', room, line });
    return line;
  }

  /** Takes the coins from the person; false when there are too few, and nothing happens. */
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

  /** Everyone in the room sees what the person gives; it is paid for already. */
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
