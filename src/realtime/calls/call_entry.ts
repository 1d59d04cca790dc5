import { decodeJsonMap, optionalBool, optionalText, readOrNull, requiredInt } from '#core/json.ts';
import { readUserProfileFromMap, type UserProfile } from '#data/people/user_profile.ts';
import { readVoiceClip, type VoiceClip } from '#data/voice_clip.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import { callWire as wire } from './wire.ts';

/** Someone who takes calls. */
export interface CallEntryRecord {
  readonly id: number;
  readonly owner: UserProfile;
  /** They have an open room, which can be shown while calling. */
  readonly isLive: boolean;
  /** In coins per minute. */
  readonly price: number;
  /** Shown below their name; may be empty. */
  readonly caption: string;
  /** A video in which they introduce themselves. */
  readonly videoUrl: string | null;
  readonly voiceClip: VoiceClip | null;
}

export function readCallEntryRecord(value: unknown): CallEntryRecord {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id, wire.entryId),
    owner: readUserProfileFromMap(map),
    isLive: optionalBool(map, wire.isLive) ?? false,
    price: requiredInt(map, wire.price),
    caption: optionalText(map, wire.caption) ?? '',
    videoUrl: optionalText(map, wire.videoUrl, wire.introductionUrl),
    voiceClip: readOrNull(() => readVoiceClip(map)),
  };
}

const MIN_MINUTES = 3;

/** The coins that a person should have before calling, so that a call does not end early. */
export const coinsForCall = ({ price }: Pick<CallEntryRecord, 'price'>) => price * MIN_MINUTES;

/** Requests anyone who takes calls now. */
export function requestSomebodyToCall(gateway: Gateway): Promise<CallEntryRecord> {
  return ask(gateway, { kind: 'plain', path: wire.somebodyPath }, readCallEntryRecord);
}

export function requestCallEntry(
  gateway: Gateway,
  id: number,
  signal?: AbortSignal,
): Promise<CallEntryRecord> {
  const params = { [wire.id]: id };
  return ask(gateway, { path: wire.entryPath, params, signal }, readCallEntryRecord);
}
