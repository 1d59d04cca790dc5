/*
 * Offers a newcomer a batch of people to follow, with two ways on to the home page: confirming the
 * choice, or a skip button that comes a moment later. Both end in the same enter function, which
 * marks the session before it navigates.
 */
import { useEffect, useState } from 'preact/hooks';
import { Relations } from '#account/people/relations.ts';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { HillsArt } from '#screens/home/hills_art.tsx';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import './follow_start_page.css';
import { texts } from './texts.ts';
import { UserBatchPicker } from './user_batch_picker.tsx';

const SKIP_AFTER_MS = 1000;

/** Suggests people to follow to a newcomer, then opens the home page. */
export function FollowStartPage() {
  const session = useHolder(AppSessionNotifier);
  const relations = useHolder(Relations);
  const navigation = useNavigation();
  const run = useRunAction();
  // Passed to run as the step after followUsers, so a failed request leaves the newcomer on this
  // page, where they can confirm again or skip.
  const enter = () => {
    session.welcome();
    navigation.goToFirstRoute();
  };
  return (
    <PageFrame title={texts.followStart} actions={<SkipButton onPress={enter} />}>
      <div class="follow-start">
        <HillsArt />
        <UserBatchPicker
          onConfirm={(userIds) => run(() => relations.followUsers(userIds), enter, { overlay: false })}
        />
      </div>
    </PageFrame>
  );
}

/** Appears with a delay, so that the suggestions are seen first. */
function SkipButton({ onPress }: { onPress: () => void }) {
  // While this is false the button is not rendered at all, so it cannot be pressed or focused
  // before it is seen.
  const [shown, setShown] = useState(false);
  // The empty dependency list starts the timer once, on mount; later renders of the page do not
  // restart the wait.
  useEffect(() => {
    const timer = setTimeout(() => setShown(true), SKIP_AFTER_MS);
    // Stops the timer if the page is left within the first second, so that no state is set on a
    // component that is gone.
    return () => clearTimeout(timer);
  }, []);
  return (
    <Switcher show={shown} ms={500}>
      {shown && (
        <Pressable onPress={onPress} style={{ padding: '0 12px' }}>
          <Text size="medium" color={colors.greyText}>
            {texts.skip}
          </Text>
        </Pressable>
      )}
    </Switcher>
  );
}
