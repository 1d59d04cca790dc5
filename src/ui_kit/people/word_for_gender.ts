import { Gender } from '#data/user_profile.ts';
import { texts } from '../texts.ts';

/** 她 or 他; nothing where it is not known. */
export function wordForGender(gender: Gender | null): string {
  if (gender === null) return '';
  return gender === Gender.female ? texts.her : texts.him;
}
