import { Relations } from '#account/relations.ts';
import { RemovableListState } from '#account/removable_list_state.ts';
import { RouteName } from '#data/route_name.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { useNavigation } from '../layers/navigation.ts';
import { useLayers } from '../layers/use_layers.ts';
import { failureText, useRunAction } from '../run_action.ts';
import { texts } from '../texts.ts';
import { useHolder } from '../use_holder.tsx';

/** Returns a function that opens a person's page, which shows the given profile until it has loaded. */
export function useOpenProfile(): (profile: UserProfile) => void {
  const navigation = useNavigation();
  return (profile) => void navigation.push(RouteName.userProfile, { userId: profile.id, profile });
}

/** Returns a function that opens a person's live room, or says that it has closed. */
export function useOpenRoomOf(): (userId: string) => void {
  const rooms = useHolder(RemovableListState);
  const navigation = useNavigation();
  const run = useRunAction();
  const findRoom = async (userId: string) => {
    const roomId = await rooms.findOrFetchById(userId);
    if (roomId === null) throw new Error(texts.roomClosed);
    return roomId;
  };
  return (userId) =>
    void run(
      () => findRoom(userId),
      (roomId) => void navigation.push(RouteName.liveRoom, { roomId }),
    );
}

/**
 * Returns a function that follows or unfollows a person. The change shows at once. A failure undoes it and shows a
 * toast.
 */
export function useSetFollowed(): (userId: string, followed: boolean) => void {
  const relations = useHolder(Relations);
  const layers = useLayers();
  return (userId, followed) => {
    const change = followed ? relations.followUser(userId) : relations.removeRelation(userId);
    change.catch((error) => layers.toast(failureText(error)));
  };
}
