import { decodeJsonMap, optionalBool, optionalText } from '#core/json.ts';
import { type ProfileDetails, readProfileDetails } from './profile_details.ts';
import { readUserProfileFromMap, type UserProfile } from './user_profile.ts';
import { accountWire as wire } from './wire.ts';

/** The signed-in person's own profile, with the members that only they may see. */
export interface AccountRecord extends UserProfile {
  /** The realtime channel on which their messages arrive. */
  readonly channel: string | null;
  /** A change of the profile is waiting for review. */
  readonly underReview: boolean | null;
  /** Rooms do not ask them to follow the host or to say hello. */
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
