/*
 * Keeps a sorted list of the people in a room, built up from the updates of the room's worker. An
 * update first merges people in and then takes people out, and both steps publish a new array
 * through one holder. The scope owns that holder and the subscription, so releasing the model ends
 * both.
 */
import { readOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import { compareUserRank, type UserInfo } from '#data/people/user_info.ts';
import { readRemoval } from '#data/rooms/room_events.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';

/** The audience of a room as its server reports it, highest rank first. */
export class RoomUserListModel {
  private readonly scope = new Scope();
  private readonly usersHolder = this.scope.own(new ValueHolder<readonly UserInfo[]>([]));

  readonly users: ReadonlySignal<readonly UserInfo[]> = this.usersHolder;

  constructor(room: Pick<RoomStateHolder, 'worker'>) {
    this.scope.own(
      room.worker.updates.listen(({ audience = [], arrivals = [], departures = [], events = [] }) => {
        // An audience report is merged and does not replace the list: somebody missing from it
        // stays until a departure or removal names them. Arrivals come last, so their data wins
        // over an audience entry with the same id.
        this.mergeUsers([...audience, ...arrivals]);
        const removed = events.flatMap(({ kind, payload }) =>
          kind === 'removal' ? (readOrNull(() => readRemoval(payload).userId) ?? []) : [],
        );
        // Removing after merging means that a person who is both added and removed in one update
        // ends up off the list.
        this.removeUsersById([...departures, ...removed]);
      }),
    );
  }

  /** Adds people, or replaces those already listed. People of equal rank keep their order. */
  mergeUsers(users: readonly UserInfo[]): void {
    if (users.length === 0) return;
    // Setting an existing key keeps its place in a Map, and sorting is stable, so replacing `a` in
    // `a, c` leaves it ahead of an equal `c`.
    const byId = new Map(this.usersHolder.peek().map((user) => [user.id, user]));
    for (const user of users) byId.set(user.id, user);
    this.usersHolder.value = [...byId.values()].sort(compareUserRank);
  }

  removeUsersById(ids: readonly UserId[]): void {
    const left = this.usersHolder.peek().filter(({ id }) => !ids.includes(id));
    // The old array stays in place when nobody was removed, so the holder gets no new value for
    // unknown ids.
    if (left.length < this.usersHolder.peek().length) this.usersHolder.value = left;
  }

  release(): void {
    this.scope.release();
  }
}
