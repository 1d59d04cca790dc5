import type { UserProfile } from '#data/people/user_profile.ts';
import { texts } from '#ui_kit/texts.ts';

/** The name that others see. All people who hide who they are share one. */
export const nameOf = ({ displayName, masked }: Partial<Pick<UserProfile, 'displayName' | 'masked'>>) =>
  masked ? texts.maskedName : (displayName ?? '');
