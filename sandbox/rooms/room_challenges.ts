/*
 * Runs at most one challenge per room, kept in a map by room. `begin` stores the challenge and
 * sets a timer, and each gift event in that room then adds its coins to the total. The challenge
 * is won when the total reaches 120 coins and lost when the timer fires first. Both ways lead
 * through `end`, which removes the entry, and each step is reported to the room through `tell`.
 */
import { Scope } from '#core/scope.ts';
import { roomContestEventWire as events, roomChallengeWire as wire } from '#data/rooms/wire.ts';
import { profileJson } from '../answers/profile_json.ts';
import { GivenCoins } from '../world/given_coins.ts';
import type { Room } from '../world/rooms.ts';
import type { World } from '../world/world.ts';

const SHOWN_HELPERS = 3;
/** In coins. */
const OPPONENT_STRENGTH = 120;
/** The first id. Contests of hosts have lower ones: their rules are requested by id on the same path. */
const FIRST_ID = 100_000;

/**
 * The lowest challenge id, 100,000, counts as one; 99,999 does not.
 */
export const isChallengeId = (id: number) => id >= FIRST_ID;

interface Challenge {
  readonly id: number;
  readonly level: number;
  readonly startedAt: number;
  readonly seconds: number;
  readonly given: GivenCoins;
  readonly stop: () => void;
}

/** Challenges: the guests of a room drive away a fog opponent with gifts. */
export class RoomChallenges {
  private readonly scope = new Scope();
  private readonly running = new Map<Room, Challenge>();
  private count = 0;

  constructor(
    private readonly world: World,
    private readonly tell: (room: Room, event: string, payload: object) => void,
  ) {
    this.scope.own(
      world.rooms.happened.listen((event) => {
        const challenge = event.kind === 'gift' && this.running.get(event.room);
        if (!challenge) return;
        challenge.given.add(event.person, event.gift.price * event.count);
        // Sent before the result, so the room hears that nothing is left before it hears of the
        // win. Gifts of 50 and then 80 coins total 130, which `leftOf` clamps from -10 to 0.
        tell(event.room, events.splitUpdated, this.progress(event.room, challenge, wire.givers));
        if (leftOf(challenge) === 0) this.end(event.room, true);
      }),
    );
  }

  isRunning(room: Room): boolean {
    return this.running.has(room);
  }

  begin(room: Room, seconds = 60): void {
    if (this.running.has(room)) return;
    // Starts at 0 and is not reused, so ids stay unique within this object while levels cycle: the
    // fifth challenge has level 5, the sixth level 1 again.
    const number = this.count++;
    const stop = this.scope.after(seconds * 1000, () => this.end(room, false));
    this.running.set(room, {
      id: FIRST_ID + number,
      level: 1 + (number % 5),
      startedAt: Date.now(),
      seconds,
      given: new GivenCoins(),
      stop,
    });
    // Must follow the `set` above, since `snapshotOf` returns null for a room without an entry.
    this.tell(room, events.splitStarted, this.snapshotOf(room)!);
  }

  /** The state of a running challenge, for people who enter the room. */
  snapshotOf(room: Room): object | null {
    const challenge = this.running.get(room);
    if (!challenge) return null;
    const { id, level, startedAt, seconds } = challenge;
    return {
      [wire.id]: id,
      [wire.kind]: level === 5 ? 4 : 1,
      [wire.level]: level,
      [wire.opponentId]: 1,
      [wire.startedAt]: startedAt,
      [wire.total]: seconds,
      [wire.interval]: seconds / 100,
      ...this.progress(room, challenge, wire.helpers),
    };
  }

  release(): void {
    this.scope.release();
  }

  private end(room: Room, won: boolean): void {
    const challenge = this.running.get(room);
    if (!challenge) return;
    // Without this, the timer of a challenge won early would later end the room's next challenge
    // as lost.
    this.scope.drop(challenge.stop);
    this.running.delete(room);
    this.tell(room, events.splitResult, { [wire.result]: won ? 1 : 2 });
  }

  /** `helpersKey`: the service sends the best givers under one key to newcomers, and under another later. */
  private progress(room: Room, challenge: Challenge, helpersKey: string) {
    const helpers = challenge.given.ranked().slice(0, SHOWN_HELPERS);
    return {
      [wire.left]: leftOf(challenge),
      [wire.strength]: OPPONENT_STRENGTH,
      [helpersKey]: helpers.map(({ person }) => profileJson(this.world, person, room.host)),
    };
  }
}

const leftOf = ({ given }: Challenge) => Math.max(0, OPPONENT_STRENGTH - given.total);
