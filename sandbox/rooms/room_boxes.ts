import type { Person } from '../world/people.ts';
import type { Room } from '../world/rooms.ts';

const OPENS_IN_MS = 20_000;
/** How long newcomers are told of an open box. */
const TOLD_MS = 60_000;
const COINS = 8;
const EVERY_MS = 10 * 60_000;

/** The next time at which every room gets a box, in milliseconds since 1970. */
export const nextBoxesAt = (now = Date.now()) => now + EVERY_MS - (now % EVERY_MS);

interface Box {
  readonly room: Room;
  readonly opensAt: number;
  readonly claimedBy: Set<Person>;
}

/** Lucky boxes: each gives a few coins to everyone in a room. */
export class RoomBoxes {
  private readonly boxes = new Map<string, Box>();

  /** Adds a box. Returns its id and opening time. */
  drop(room: Room, now = Date.now()): readonly [id: string, opensAt: number] {
    const id = `box${this.boxes.size + 1}`;
    const opensAt = now + OPENS_IN_MS;
    this.boxes.set(id, { room, opensAt, claimedBy: new Set() });
    return [id, opensAt];
  }

  /** Whether a box of the room is still closed. */
  isWaiting(room: Room, now = Date.now()): boolean {
    return [...this.boxes.values()].some((box) => box.room === room && box.opensAt > now);
  }

  /** The ids and opening times of the room's boxes that a newcomer can open, now or soon. */
  leftFor(person: Person, room: Room, now = Date.now()): (readonly [id: string, opensAt: number])[] {
    return [...this.boxes]
      .filter(([, box]) => box.room === room && box.opensAt > now - TOLD_MS && !box.claimedBy.has(person))
      .map(([id, { opensAt }]) => [id, opensAt]);
  }

  /** Returns false for a box that is still closed or that the person has already claimed. */
  claim(person: Person, id: string, now = Date.now()): boolean {
    const box = this.boxes.get(id);
    if (!box || now < box.opensAt || box.claimedBy.has(person)) return false;
    box.claimedBy.add(person);
    person.coins += COINS;
    return true;
  }

  /** The coins that people got from the boxes of a room, the latest box first. */
  findsIn(room: Room): { person: Person; coins: number }[] {
    return [...this.boxes.values()]
      .filter((box) => box.room === room)
      .reverse()
      .flatMap(({ claimedBy }) => [...claimedBy].reverse().map((person) => ({ person, coins: COINS })));
  }
}
