import { asTextOrNull, coerceToBool, decodeJsonMap, requiredInt } from '#core/json.ts';
import { readUserProfileFromMap, type UserProfile } from '#data/user_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import { callWire as wire } from './wire.ts';

/** Someone who takes calls. */
export interface CallEntryRecord {
  readonly id: number;
  readonly owner: UserProfile;
  /** They have an open room that can be shown meanwhile. */
  readonly isLive: boolean;
  /** In coins a minute. */
  readonly price: number;
  /** Below their name; may be empty. */
  readonly caption: string;
  /** In which they present themselves. */
  readonly videoUrl: string | null;
}

export function readCallEntryRecord(value: unknown): CallEntryRecord {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id),
    owner: readUserProfileFromMap(decodeJsonMap(map[wire.owner])),
    isLive: coerceToBool(map[wire.isLive]) ?? false,
    price: requiredInt(map, wire.price),
    caption: asTextOrNull(map[wire.caption]) ?? '',
    videoUrl: asTextOrNull(map[wire.videoUrl]),
  };
}

export function requestCallEntry(
  gateway: Pick<Gateway, 'request'>,
  id: number,
  signal?: AbortSignal,
): Promise<CallEntryRecord> {
  const params = { [wire.id]: id };
  const call = { kind: 'signed', path: wire.entryPath, params, signal, repeatable: true } as const;
  return gateway.request(call, readCallEntryRecord);
}
