import { Emitter, type Events } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { roomEventWire, roomEventPayloadWire as wire } from '#data/rooms/wire.ts';
import { callIdOf, priceOf } from '../calls/private_calls.ts';
import type { Person } from '../world/people.ts';
import type { Room, Rooms } from '../world/rooms.ts';

const EVERY_MS = 8000;

/** The hosts who accept calls from people in their rooms. Some always do: only they appear in the list of callees. */
export class CallOffers {
  private readonly scope = new Scope();
  private readonly taking: Set<Room>;
  private readonly endedEmitter = this.scope.own(new Emitter<Person>());
  /** Emits the host who stops accepting calls. */
  readonly ended: Events<Person> = this.endedEmitter;
  /** The hosts who always accept calls. */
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
    this.endedEmitter.emit(room.host);
  }

  /** The offer for people who enter the room. Null while the host accepts no calls. */
  of(room: Room): object | null {
    return this.taking.has(room) ? offerJson(room) : null;
  }

  /** Whether the person is a host who currently accepts no calls. */
  refuses(person: Person): boolean {
    const room = this.rooms.hostedBy(person);
    return room !== undefined && !this.taking.has(room);
  }

  /** Every few seconds another host starts or stops accepting calls. */
  startChangingOffers(): void {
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
