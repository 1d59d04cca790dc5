import { useCallback, useRef } from 'preact/hooks';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { Relations } from '#account/people/relations.ts';
import type { UserId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { RouteName } from '#data/route_name.ts';
import { DOUBLE_TAP_MS, failureText, useRunAction } from '#ui_kit/feedback/run_action.ts';
import { useHolder, useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { Navigation, useNavigation } from '../navigation/navigation.ts';
import { texts } from '../texts.ts';

/** Lent by a place that opens people in its own way, as a room does with their card. */
export abstract class PersonOpener {
  abstract readonly open: (profile: UserProfile) => void;
}

/**
 * Returns a function that opens a person: their page, which shows the given profile until it has loaded, or
 * whatever the surroundings open instead.
 */
export function useOpenProfile(): (profile: UserProfile) => void {
  const holders = useHolderScope();
  return useCallback(
    (profile) => {
      const opener = holders.find(PersonOpener);
      if (opener) opener.open(profile);
      else void holders.get(Navigation).push(RouteName.userProfile, { userId: profile.id, profile });
    },
    [holders],
  );
}

/** Returns a function that opens a person's live room, or says that it has closed. */
export function useOpenRoomOf(): (userId: UserId) => void {
  const rooms = useHolder(RemovableListState);
  const navigation = useNavigation();
  const run = useRunAction();
  const findRoom = async (userId: UserId) => {
    const roomId = await rooms.findOrFetchById(userId);
    if (roomId === null) throw new Error(texts.roomClosed);
    return roomId;
  };
  return (userId) =>
    void run(
      () => findRoom(userId),
      (roomId) => void navigation.push(RouteName.liveRoom, { roomId }),
      { opens: true },
    );
}

/** `source` tells the service what led there, for example a post's id. Resolves to whether it worked. */
type SetFollowed = (userId: UserId, followed: boolean, source?: string) => Promise<boolean>;

/**
 * Returns a function that follows or unfollows a person. The change shows at once. A failure undoes it and shows a
 * toast. The second tap of a double tap does not undo the first.
 */
export function useSetFollowed(): SetFollowed {
  const relations = useHolder(Relations);
  const layers = useLayers();
  const last = useRef({ userId: '', time: 0, done: Promise.resolve(false) });
  const setFollowed: SetFollowed = async (userId, followed, source) => {
    try {
      await (followed ? relations.followUser(userId, source) : relations.removeRelation(userId, source));
      return true;
    } catch (error) {
      layers.toast(failureText(error));
      return false;
    }
  };
  return (userId, followed, source) => {
    const time = performance.now();
    if (last.current.userId !== userId || time - last.current.time >= DOUBLE_TAP_MS) {
      last.current = { userId, time, done: setFollowed(userId, followed, source) };
    }
    return last.current.done;
  };
}
