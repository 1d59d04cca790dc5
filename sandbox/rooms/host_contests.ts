import { Scope } from '#core/scope.ts';
import { roomContestEventWire as events, roomContestWire as wire } from '#data/rooms/wire.ts';
import { profileJson } from '../answers/profile_json.ts';
import { GivenCoins } from '../world/given_coins.ts';
import type { Room } from '../world/rooms.ts';
import type { World } from '../world/world.ts';

const SHOWN_GIVERS = 4;
/** The number of gifts that spare the loser the forfeit. */
const FORFEIT_GIFTS = 3;
const BETWEEN_ROUNDS_MS = 8000;

interface Contest {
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

/** Contests of two hosts, who are shown side by side. The gifts of their guests decide who wins. */
export class HostContests {
  private readonly scope = new Scope();
  private readonly running = new Map<Room, Contest>();
  private count = 0;

  constructor(
    private readonly world: World,
    private readonly tell: (room: Room, event: string, payload: object) => void,
  ) {
    this.scope.own(
      world.rooms.happened.listen((event) => {
        const contest = event.kind === 'gift' && this.running.get(event.room);
        if (!contest || contest.over || Date.now() < contest.startsAt) return;
        if (contest.decided) {
          contest.forfeits.set(event.room, (contest.forfeits.get(event.room) ?? 0) + event.count);
          tell(event.room, events.status, this.status(contest, event.room));
          return;
        }
        contest.given.get(event.room)!.add(event.person, event.gift.price * event.count);
        for (const room of contest.rooms) tell(room, events.tally, this.tally(contest, room));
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
    const contest = this.running.get(room);
    if (!contest || contest.over) return null;
    const result = contest.decided ? this.outcome(contest, room) : this.tally(contest, room);
    return { [wire.contest]: { ...this.describe(contest, room), ...result } };
  }

  release(): void {
    this.scope.release();
  }

  private play(rooms: Contest['rooms'], seconds: number, rounds: number, id: number): void {
    const startsAt = Date.now() + 3000;
    const turnsAt = startsAt + seconds * 1000;
    const endsAt = turnsAt + seconds * 250;
    const given = new Map(rooms.map((room) => [room, new GivenCoins()]));
    const contest = {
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
      this.running.set(room, contest);
      this.tell(room, events.started, this.describe(contest, room));
    }
    this.scope.after(turnsAt - Date.now(), () => {
      contest.decided = true;
      for (const room of rooms) this.tell(room, events.outcome, this.outcome(contest, room));
    });
    this.scope.after(endsAt - Date.now(), () => {
      const nextId = rounds > 1 ? ++this.count : null;
      contest.over = true;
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

  private describe({ id, rooms, startsAt, turnsAt, endsAt }: Contest, room: Room) {
    return {
      [wire.id]: id,
      [wire.peerId]: (room === rooms[0] ? rooms[1] : rooms[0]).host.id,
      [wire.startsAt]: startsAt,
      [wire.turnsAt]: turnsAt,
      [wire.endsAt]: endsAt,
    };
  }

  private tally(contest: Contest, room: Room) {
    const [own, peer] = room === contest.rooms[0] ? contest.rooms : contest.rooms.toReversed();
    const score = (to: Room) => contest.given.get(to)!.total;
    const givers = (to: Room) =>
      contest.given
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

  private status(contest: Contest, room: Room) {
    return {
      [wire.id]: contest.id,
      [wire.needed]: FORFEIT_GIFTS,
      [wire.given]: contest.forfeits.get(room) ?? 0,
    };
  }

  private outcome(contest: Contest, room: Room) {
    const tally = this.tally(contest, room);
    const ahead = Math.sign(Number(tally[wire.ownScore]) - Number(tally[wire.peerScore]));
    return {
      ...tally,
      ...this.status(contest, room),
      [wire.outcome]: { '1': 2, '-1': 1, '0': 0 }[String(ahead)],
    };
  }
}
