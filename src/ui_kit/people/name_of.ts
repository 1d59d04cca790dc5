import type { UserProfile } from '#data/user_profile.ts';
import { texts } from '../texts.ts';

/** What a person is called where others read or hear it: those who hide who they are share one name. */
export const nameOf = ({ displayName, masked }: Partial<Pick<UserProfile, 'displayName' | 'masked'>>) =>
  masked ? texts.maskedName : (displayName ?? '');
