import { Relations } from '#account/relations.ts';
import { profileKey, RouteName, userIdKey } from '#data/route_name.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { useNavigation } from '../layers/navigation.ts';
import { useLayers } from '../layers/use_layers.ts';
import { failureText } from '../run_action.ts';
import { useHolder } from '../use_holder.tsx';

/** Opens a person's page, with what is known of them until it has loaded. */
export function useOpenProfile(): (profile: UserProfile) => void {
  const navigation = useNavigation();
  return (profile) =>
    void navigation.push(RouteName.userProfile, { [userIdKey]: profile.id, [profileKey]: profile });
}

/**
 * Follows a person, or no longer. That shows at once, so nobody has to wait before the next tap; a refusal
 * takes it back and is told.
 */
export function useSetFollowed(): (userId: string, followed: boolean) => void {
  const relations = useHolder(Relations);
  const layers = useLayers();
  return (userId, followed) => {
    const change = followed ? relations.followUser(userId) : relations.removeRelation(userId);
    change.catch((error) => layers.toast(failureText(error)));
  };
}
