/*
 * Fetches up to 20 suggested people with a single request and publishes them as a read-only
 * signal. The Scope owns the holder and supplies the request's signal, so release deals with both
 * together.
 */
import { coerceToBool, coerceToText, decodeJsonMap, readJsonList } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ListedProfile } from '#data/people/listed_profile.ts';
import { readUserProfileFromMap } from '#data/people/user_profile.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import { searchRequests as wire } from './wire.ts';

const MAX_USERS = 20;

/** Suggested people below the search field; empty when the request fails. */
export class RecommendedUsers {
  private readonly scope = new Scope();
  private readonly usersHolder = this.scope.own(new ValueHolder<readonly ListedProfile[]>([]));

  readonly users: ReadonlySignal<readonly ListedProfile[]> = this.usersHolder;

  constructor(private readonly gateway: Gateway) {}

  async start(): Promise<void> {
    const call = {
      path: wire.recommendedPath,
      params: { [wire.count]: MAX_USERS },
      signal: this.scope.signal,
    };
    const readUsers = (data: unknown) => readJsonList(data, readRecommendedUser);
    // Whatever fails, the request or the reading of its answer, ends as an empty list, so start
    // does not reject for it and callers see no error.
    this.usersHolder.value = await ask(this.gateway, call, readUsers).catch(() => []);
  }

  release(): void {
    this.scope.release();
  }
}

/** The room counts only while the person is hosting it. */
function readRecommendedUser(value: unknown): ListedProfile {
  const map = decodeJsonMap(value);
  // Compared with true, so a value that cannot be read as a boolean counts as not hosting. A room
  // id is kept only when hosting is true and the id is not empty; otherwise roomId is null.
  const hosting = coerceToBool(map[wire.hosting]) === true;
  return {
    profile: readUserProfileFromMap(map),
    roomId: (hosting && coerceToText(map[wire.roomId])) || null,
  };
}
