import { Scope } from '#core/scope.ts';
import { roomCallEventWire as events, roomCallWire as wire } from '#data/wire.ts';
import { profileJson } from '../answers/profile_json.ts';
import { GivenCoins } from '../world/given_coins.ts';
import type { Room } from '../world/rooms.ts';
import type { World } from '../world/world.ts';

const SHOWN_GIVERS = 4;
/** The number of gifts that spare the loser the forfeit. */
const FORFEIT_GIFTS = 3;
const BETWEEN_ROUNDS_MS = 8000;

interface Call {
  readonly id: number;
  readonly rooms: readonly [Room, Room];
  /** Milliseconds since 1970. */
  readonly startsAt: number;
  readonly turnsAt: number;
  readonly endsAt: number;
  /** The gifts given in each of the two rooms. */
  readonly given: Map<Room, GivenCoins>;
  decided: boolean;
  /** The round has ended. The hosts stay side by side if another round follows. */
  over: boolean;
  /** The number of gifts in each room since the result. */
  readonly forfeits: Map<Room, number>;
}

/** Contests between two hosts who call each other. The gifts of their guests decide who wins. */
export class HostCalls {
  private readonly scope = new Scope();
  private readonly running = new Map<Room, Call>();
  private count = 0;

  constructor(
    private readonly world: World,
    private readonly tell: (room: Room, event: string, payload: object) => void,
  ) {
    this.scope.own(
      world.rooms.happened.listen((event) => {
        const call = event.kind === 'gift' && this.running.get(event.room);
        if (!call || call.over || Date.now() < call.startsAt) return;
        if (call.decided) {
          call.forfeits.set(event.room, (call.forfeits.get(event.room) ?? 0) + event.count);
          tell(event.room, events.status, this.status(call, event.room));
          return;
        }
        call.given.get(event.room)!.add(event.person, event.gift.price * event.count);
        for (const room of call.rooms) tell(room, events.tally, this.tally(call, room));
      }),
    );
  }

  isRunning(room: Room): boolean {
    return this.running.has(room);
  }

  /** The room of the other host in a running contest. */
  peerOf(room: Room): Room | undefined {
    return this.running.get(room)?.rooms.find((one) => one !== room);
  }

  /**
   * Starts a contest in three seconds. Gifts count for `seconds`. The loser's forfeit takes a quarter of that time.
   * Further `rounds` follow after a short pause.
   */
  begin(one: Room, other: Room, seconds = 60, rounds = 1): void {
    if (!this.running.has(one) && !this.running.has(other)) {
      this.play([one, other], seconds, rounds, ++this.count);
    }
  }

  /** The state of a running contest, for people who enter the room. */
  snapshotOf(room: Room): object | null {
    const call = this.running.get(room);
    if (!call || call.over) return null;
    const result = call.decided ? this.outcome(call, room) : this.tally(call, room);
    return { [wire.call]: { ...this.describe(call, room), ...result } };
  }

  release(): void {
    this.scope.release();
  }

  private play(rooms: Call['rooms'], seconds: number, rounds: number, id: number): void {
    const startsAt = Date.now() + 3000;
    const turnsAt = startsAt + seconds * 1000;
    const endsAt = turnsAt + seconds * 250;
    const given = new Map(rooms.map((room) => [room, new GivenCoins()]));
    const call = {
      id,
      rooms,
      startsAt,
      turnsAt,
      endsAt,
      given,
      decided: false,
      over: false,
      forfeits: new Map(),
    };
    for (const room of rooms) {
      this.running.set(room, call);
      this.tell(room, events.started, this.describe(call, room));
    }
    this.scope.after(turnsAt - Date.now(), () => {
      call.decided = true;
      for (const room of rooms) this.tell(room, events.outcome, this.outcome(call, room));
    });
    this.scope.after(endsAt - Date.now(), () => {
      const nextId = rounds > 1 ? ++this.count : null;
      call.over = true;
      for (const room of rooms) {
        if (nextId === null) this.running.delete(room);
        this.tell(room, events.ended, {
          [wire.id]: id,
          [wire.keepsLayout]: nextId !== null,
          [wire.nextId]: nextId,
        });
      }
      if (nextId === null) return;
      this.scope.after(BETWEEN_ROUNDS_MS, () => this.play(rooms, seconds, rounds - 1, nextId));
    });
  }

  private describe({ id, rooms, startsAt, turnsAt, endsAt }: Call, room: Room) {
    return {
      [wire.id]: id,
      [wire.peerId]: (room === rooms[0] ? rooms[1] : rooms[0]).host.id,
      [wire.startsAt]: startsAt,
      [wire.turnsAt]: turnsAt,
      [wire.endsAt]: endsAt,
    };
  }

  private tally(call: Call, room: Room) {
    const [own, peer] = room === call.rooms[0] ? call.rooms : call.rooms.toReversed();
    const score = (to: Room) => call.given.get(to)!.total;
    const givers = (to: Room) =>
      call.given
        .get(to)!
        .ranked()
        .slice(0, SHOWN_GIVERS)
        .map(({ person }) => profileJson(this.world, person, room.host));
    return {
      [wire.ownScore]: score(own!),
      [wire.peerScore]: score(peer!),
      [wire.ownGivers]: givers(own!),
      [wire.peerGivers]: givers(peer!),
    };
  }

  private status(call: Call, room: Room) {
    return {
      [wire.id]: call.id,
      [wire.needed]: FORFEIT_GIFTS,
      [wire.given]: call.forfeits.get(room) ?? 0,
    };
  }

  private outcome(call: Call, room: Room) {
    const tally = this.tally(call, room);
    const ahead = Math.sign(Number(tally[wire.ownScore]) - Number(tally[wire.peerScore]));
    return {
      ...tally,
      ...this.status(call, room),
      [wire.outcome]: { '1': 2, '-1': 1, '0': 0 }[String(ahead)],
    };
  }
}
