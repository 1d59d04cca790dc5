/*
 * Draws a button that follows or unfollows a person and, when there is an `aliasId`, one that
 * opens a chat. The look and the next action both come from `followed` in the profile passed in;
 * the bar keeps no copy, so it turns when its parent passes a new profile.
 */
import type { UserProfile } from '#data/people/user_profile.ts';
import { RouteName } from '#data/route_name.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { useSetFollowed } from '#shared/people/use_people.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';
import './profile_follow_bar.css';
import { texts } from './texts.ts';

/** Buttons to follow or unfollow a person and to open a chat with them. */
export function ProfileFollowBar({ profile }: { profile: UserProfile }) {
  const setFollowed = useSetFollowed();
  const navigation = useNavigation();
  const runAction = useRunAction();
  // While the request runs, the button is disabled and shows a spinner, so a second press cannot
  // send the same change again.
  const [busy, run] = useBusy();
  const { id, aliasId, followed } = profile;
  // Tied to `followed`, because a change of it moves the buttons under the finger.
  const since = useSince(followed);
  // With `null` there is no state to turn round. The return stands after the hooks, which must run
  // in the same order at every drawing.
  if (followed === null) return null;
  const turn = () => setFollowed(id, !followed);
  return (
    <div class={followed ? 'profile-follow-bar followed' : 'profile-follow-bar'}>
      <Pressable
        class="follow"
        label={busy ? texts.followPerson : undefined}
        commits // after the answer, the next press takes it back
        since={since} // it has grown over the other button if the person is no longer followed
        disabled={busy}
        onPress={() => void run(() => runAction(turn, undefined, { overlay: false }))}
      >
        {busy ? (
          <Spinner size={16} stroke={2} color="currentColor" />
        ) : followed ? (
          texts.followedPerson
        ) : (
          texts.followPerson
        )}
      </Pressable>
      {aliasId && (
        <Pressable
          class="write"
          label={texts.write}
          onPress={() => void navigation.push(RouteName.chat, { peerId: aliasId })}
        >
          <Icon name="chat" size={20} />
          <span>{texts.write}</span>
        </Pressable>
      )}
    </div>
  );
}
