import { useEffect, useState } from 'preact/hooks';
import { ProfileCache } from '#account/people/profile_cache.ts';
import { retryLoad } from '#core/retry_load.ts';
import type { UserId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { isLasting } from '#net/gateway.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { texts } from '../texts.ts';
import './profile_action_bar.css';
import { useSetFollowed } from './use_people.ts';
import { wordForGender } from './word_for_gender.ts';

export interface ProfileActions {
  /** Opens a chat with the person. The profile has a chat id. */
  onChat: (profile: UserProfile) => void;
  onProfile: (profile: UserProfile) => void;
  /** Mentions the person in the public chat. */
  onMention?: (profile: UserProfile) => void;
}

/** The actions for a person on their card: chat, follow, open the profile, mention. */
export function ProfileActionBar({ profile, ...actions }: ProfileActions & { profile: UserProfile }) {
  const setFollowed = useSetFollowed();
  const writeTo = useCompleteProfileThenRun(actions.onChat);
  const { id, followed } = profile;
  const { onMention } = actions;
  const loading = useLoadUntilKnown(id, followed);
  return (
    <div class="profile-action-bar">
      <Pressable class="chat" onPress={() => writeTo(profile)}>
        {texts.write}
      </Pressable>
      <Pressable
        class={loading ? 'follow unknown' : followed ? 'follow followed' : 'follow'}
        commits // if the person turns out to be followed, it unfollows them
        disabled={loading}
        onPress={() => setFollowed(id, !followed)}
      >
        {loading ? (
          <Spinner size={14} stroke={2} color="#fff" />
        ) : (
          <Switcher show={followed === true} how="fromRight" ms={250}>
            {followed ? texts.followed : texts.follow}
          </Switcher>
        )}
      </Pressable>
      <Pressable class="icon" label={texts.openProfile} onPress={() => actions.onProfile(profile)}>
        <Icon name="person" />
      </Pressable>
      {onMention && (
        <Pressable class="mention" onPress={() => onMention(profile)}>
          {texts.mention}
          <span>{wordForGender(profile.gender)}</span>
        </Pressable>
      )}
    </div>
  );
}

/**
 * Loads the profile while it is unknown whether the person is followed. Returns whether it is still loading. If the
 * service does not tell, the button offers to follow the person: that is accepted if they are followed already.
 */
function useLoadUntilKnown(userId: UserId, followed: boolean | null): boolean {
  const profiles = useHolder(ProfileCache);
  const unknown = followed === null;
  const [ended, setEnded] = useState(false);
  useEffect(() => {
    if (!unknown) return;
    setEnded(false);
    const here = new AbortController();
    const load = () => profiles.loadUserProfileIntoCache(userId);
    const end = () => here.signal.aborted || setEnded(true);
    retryLoad(load, { signal: here.signal, unless: isLasting }).then(end, end);
    return () => here.abort();
  }, [profiles, userId, unknown]);
  return unknown && !ended;
}

/** Loads the whole profile first if it lacks the chat id, as those from rooms and lists may. */
function useCompleteProfileThenRun(action: (profile: UserProfile) => void) {
  const profiles = useHolder(ProfileCache);
  const run = useRunAction();
  const complete = async ({ id }: UserProfile) => {
    const { profile } = await profiles.loadUserProfileIntoCache(id);
    if (!profile.aliasId) throw new Error(texts.cannotWrite);
    return profile;
  };
  return (profile: UserProfile) => {
    if (profile.aliasId) action(profile);
    else void run(() => complete(profile), action);
  };
}
