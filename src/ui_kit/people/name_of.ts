import type { UserProfile } from '#data/user_profile.ts';
import { texts } from '../texts.ts';

/** The name that others read or hear. Everybody who hides who they are has the same one. */
export const nameOf = ({ displayName, masked }: Partial<Pick<UserProfile, 'displayName' | 'masked'>>) =>
  masked ? texts.maskedName : (displayName ?? '');
