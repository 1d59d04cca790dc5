import { Scope } from '#core/scope.ts';
import { roomEventWire, roomEventPayloadWire as wire } from '#data/wire.ts';
import { callIdOf, priceOf } from '../calls/call_desk.ts';
import type { Person } from '../world/people.ts';
import type { Room, Rooms } from '../world/rooms.ts';

const EVERY_MS = 8000;

/** Which hosts take calls from the people in their rooms. A few always do: only they stand in the list of callees. */
export class CallOffers {
  private readonly scope = new Scope();
  private readonly taking: Set<Room>;
  /** These take calls all the time. */
  readonly listed: readonly Person[];

  constructor(
    private readonly rooms: Pick<Rooms, 'all' | 'hostedBy'>,
    private readonly tell: (room: Room, event: string, payload: object) => void,
  ) {
    this.listed = rooms.all.filter((_, at) => at % 4 === 0).map(({ host }) => host);
    this.taking = new Set(rooms.all.filter((_, at) => at % 2 === 0));
  }

  begin(room: Room): void {
    this.taking.add(room);
    this.tell(room, roomEventWire.callOffer, { ...offerJson(room), [wire.state]: 2 });
  }

  end(room: Room): void {
    this.taking.delete(room);
    this.tell(room, roomEventWire.callOffer, { ...offerJson(room), [wire.state]: 1 });
  }

  /** What somebody who comes in is told; null while the host takes no calls. */
  of(room: Room): object | null {
    return this.taking.has(room) ? offerJson(room) : null;
  }

  /** Whether this person has a room, but takes no calls now. */
  refuses(person: Person): boolean {
    const room = this.rooms.hostedBy(person);
    return room !== undefined && !this.taking.has(room);
  }

  /** Every few seconds another host begins to take calls, or stops. */
  letHostsDecide(): void {
    let count = 0;
    this.scope.every(EVERY_MS, () => {
      const free = this.rooms.all.filter(({ host }) => !this.listed.includes(host));
      const room = free[count++ % free.length];
      if (!room) return;
      if (this.taking.has(room)) this.end(room);
      else this.begin(room);
    });
  }

  release(): void {
    this.scope.release();
  }
}

const offerJson = ({ host }: Room) => ({ [wire.calleeId]: callIdOf(host), [wire.price]: priceOf(host) });
