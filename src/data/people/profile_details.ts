import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { decodeJsonMap, optionalBool, readJsonList, requiredText } from '#core/json.ts';
import { readUserProfileFromMap, type UserProfile } from './user_profile.ts';
import { profileDetailsWire as wire } from './wire.ts';

/** Whether others may see a photo yet. */
export const PhotoStatus = enumeration('PhotoStatus', {
  underReview: { code: 0 },
  shown: { code: 1 },
  refused: { code: 2 },
});
export type PhotoStatus = MemberOf<typeof PhotoStatus>;

interface ProfilePhoto {
  readonly url: string;
  readonly status: PhotoStatus | null;
}

/** The part of a profile page that is not in the profile itself. */
export interface ProfileDetails {
  readonly photos: readonly ProfilePhoto[];
  readonly nameVerified: boolean | null;
  readonly faceVerified: boolean | null;
  /** The person's room is open now. */
  readonly hosting: boolean | null;
}

/** A person with everything that the profile page shows. */
export interface ProfileViewData extends ProfileDetails {
  readonly profile: UserProfile;
}

/** Reads the details from the same map as the profile. */
export function readProfileDetails(value: unknown): ProfileDetails {
  const map = decodeJsonMap(value);
  return {
    photos: readJsonList(map[wire.photos], (item) => {
      const photo = decodeJsonMap(item);
      return {
        url: requiredText(photo, wire.photoUrl),
        status: PhotoStatus.withCode(photo[wire.photoStatus]) ?? null,
      };
    }),
    nameVerified: optionalBool(map, wire.nameVerified),
    faceVerified: optionalBool(map, wire.faceVerified),
    hosting: optionalBool(map, wire.hosting),
  };
}

export function readProfileViewData(value: unknown): ProfileViewData {
  return { profile: readUserProfileFromMap(value), ...readProfileDetails(value) };
}

/** Creates the data of a profile page while only the profile is known. */
export function viewDataOf(profile: UserProfile): ProfileViewData {
  return { profile, photos: [], nameVerified: null, faceVerified: null, hosting: null };
}
