import { Scope } from '#core/scope.ts';
import type { Person } from '../world/people.ts';
import type { Gift, Room } from '../world/rooms.ts';

/** Nobody waits longer between two gifts of one run. */
const QUIET_MS = 1500;

interface Run {
  readonly id: string;
  count: number;
  wait: () => void;
}

/** Gifts of one kind that follow each other closely: the room's lines tell of them together. */
export class GiftRuns {
  private readonly scope = new Scope();
  private readonly runs = new Map<string, Run>();
  private last = 0;

  /** `tell` hears of a whole run, once it is over. */
  constructor(private readonly tell: (room: Room, person: Person, gift: Gift, count: number) => void) {}

  /** Gives the id of the run that the gifts belong to. */
  add(room: Room, person: Person, gift: Gift, count: number): string {
    const key = `${room.id} ${person.id} ${gift.id}`;
    const run = this.runs.get(key) ?? { id: `run${++this.last}`, count: 0, wait: () => {} };
    this.scope.drop(run.wait);
    run.count += count;
    run.wait = this.scope.after(QUIET_MS, () => {
      this.runs.delete(key);
      this.tell(room, person, gift, run.count);
    });
    this.runs.set(key, run);
    return run.id;
  }

  release(): void {
    this.scope.release();
  }
}
