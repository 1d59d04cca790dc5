import { decodeJsonMap, optionalBool, optionalText } from '#core/json.ts';
import { type ProfileDetails, readProfileDetails } from './profile_details.ts';
import { readUserProfileFromMap, type UserProfile } from './user_profile.ts';
import { accountWire as wire } from './wire.ts';

/** The signed-in person's own profile, with what only they are told. */
export interface AccountRecord extends UserProfile {
  /** The realtime channel that brings their messages. */
  readonly channel: string | null;
  /** A change of the profile waits to be looked at. */
  readonly underReview: boolean | null;
  /** Rooms do not prompt them to follow and greet. */
  readonly promptsOff: boolean | null;
  readonly details: ProfileDetails;
}

export function readAccountUserFromMap(value: unknown): AccountRecord {
  const map = decodeJsonMap(value);
  return {
    ...readUserProfileFromMap(map),
    channel: optionalText(decodeJsonMap(map[wire.realtime]), wire.channel),
    underReview: optionalBool(map, wire.underReview),
    promptsOff: optionalBool(map, wire.promptsOff),
    details: readProfileDetails(map),
  };
}
