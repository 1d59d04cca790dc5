import { Scope } from '#core/scope.ts';
import type { Person } from '../world/people.ts';
import type { Gift, Room } from '../world/rooms.ts';

/** The longest pause between two gifts of a run. */
const MAX_PAUSE_MS = 1500;

interface Run {
  readonly id: string;
  count: number;
  wait: () => void;
}

/** Groups quick gifts of one kind into runs, which the room's chat shows as one line. */
export class GiftRuns {
  private readonly scope = new Scope();
  private readonly runs = new Map<string, Run>();
  private last = 0;

  /** `tell` is called once for each run, when it is over. */
  constructor(private readonly tell: (room: Room, person: Person, gift: Gift, count: number) => void) {}

  /** Adds gifts to a run and returns its id. */
  add(room: Room, person: Person, gift: Gift, count: number): string {
    const key = `${room.id} ${person.id} ${gift.id}`;
    const run = this.runs.get(key) ?? { id: `run${++this.last}`, count: 0, wait: () => {} };
    this.scope.drop(run.wait);
    run.count += count;
    run.wait = this.scope.after(MAX_PAUSE_MS, () => {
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
