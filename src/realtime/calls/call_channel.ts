import { decodeJsonMap, type JsonMap, requiredInt, requiredText } from '#core/json.ts';
import type { RoomId } from '#data/ids.ts';
import { readUserProfileFromMap, type UserProfile } from '#data/people/user_profile.ts';
import { callWire as wire } from './wire.ts';

/** The voice channel and the room of a call. */
export interface CallChannelInfo {
  /** The room in which both people can write and send gifts. */
  readonly roomId: RoomId;
  readonly channelId: string;
  readonly token: string;
  readonly peer: UserProfile;
}

export function readCallChannelInfo(map: JsonMap): CallChannelInfo {
  return {
    roomId: requiredText(map, wire.roomId),
    channelId: requiredText(map, wire.channelId),
    token: requiredText(map, wire.token),
    peer: readUserProfileFromMap(map),
  };
}

/** The service's summary of a call that has ended. */
export interface CallResult {
  readonly durationSeconds: number;
}

export const readCallResult = (value: unknown): CallResult => ({
  durationSeconds: requiredInt(decodeJsonMap(value), wire.seconds),
});
