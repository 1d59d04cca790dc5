import type { UserProfile } from '#data/people/user_profile.ts';
import { texts } from '../texts.ts';

/** The name to show for a person. All people who hide their identity share one name. */
export const nameOf = ({ displayName, masked }: Partial<Pick<UserProfile, 'displayName' | 'masked'>>) =>
  masked ? texts.maskedName : (displayName ?? '');

/** The same for where there must be a name: in questions, on covers, for screen readers. */
export const labelOf = (profile: Parameters<typeof nameOf>[0]) => nameOf(profile) || texts.nobody;
