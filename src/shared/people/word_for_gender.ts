import { Gender } from '#data/people/user_profile.ts';
import { texts } from '../texts.ts';

/** The pronoun 她 or 他. Empty if the gender is unknown. */
export function wordForGender(gender: Gender | null): string {
  if (gender === null) return '';
  return gender === Gender.female ? texts.her : texts.him;
}
