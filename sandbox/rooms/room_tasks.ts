import { Scope } from '#core/scope.ts';
import type { Room } from '../world/rooms.ts';

/** In coins. */
const GOAL_COINS = 400;
const CELEBRATION_MS = 20_000;

/** The shared task of each room: its guests collect coins, celebrate, and start again. */
export class RoomTasks {
  private readonly scope = new Scope();
  private readonly gathered = new Map<Room, number>();

  /** `tell` is called on every change, with whether the room celebrates and its progress in percent. */
  constructor(private readonly tell: (room: Room, running: boolean, percent: number) => void) {}

  add(room: Room, coins: number): void {
    const before = this.gathered.get(room) ?? 0;
    if (before >= GOAL_COINS) return;
    const now = Math.min(before + coins, GOAL_COINS);
    this.gathered.set(room, now);
    this.tell(room, now === GOAL_COINS, Math.floor((100 * now) / GOAL_COINS));
    if (now < GOAL_COINS) return;
    this.scope.after(CELEBRATION_MS, () => {
      this.gathered.delete(room);
      this.tell(room, false, 0);
    });
  }

  release(): void {
    this.scope.release();
  }
}
