import { coerceToBool, decodeJsonMap, requiredInt } from '#core/json.ts';
import { readUserProfileFromMap, type UserProfile } from '#data/user_profile.ts';
import { callWire as wire } from './wire.ts';

/** Someone who takes calls. */
export interface CallEntryRecord {
  readonly id: number;
  readonly owner: UserProfile;
  /** They have an open room that can be shown meanwhile. */
  readonly isLive: boolean;
  /** In coins a minute. */
  readonly price: number;
}

export function readCallEntryRecord(value: unknown): CallEntryRecord {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id),
    owner: readUserProfileFromMap(decodeJsonMap(map[wire.owner])),
    isLive: coerceToBool(map[wire.isLive]) ?? false,
    price: requiredInt(map, wire.price),
  };
}
