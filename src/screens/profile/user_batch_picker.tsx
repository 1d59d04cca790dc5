/*
 * Lets a person select from a batch of suggested people and hands the selected ids to onConfirm.
 * The batch and the selection live in SuggestedPeople; the cards and buttons here only read its
 * signals and call its methods. While onConfirm runs, busy blocks the cards and the button for
 * other people, so the selection on screen stays the one that was sent.
 */
import { fillText } from '#core/text_table.ts';
import type { UserId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { Gateway } from '#net/gateway.ts';
import { LiveAvatar } from '#shared/people/live_avatar.tsx';
import { texts as sharedTexts } from '#shared/texts.ts';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { Box, Center } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { SuggestedPeople } from './suggested_people.ts';
import { texts } from './texts.ts';
import './user_batch_picker.css';

interface UserBatchPickerProps {
  /** Receives the ids of the selected people and handles its own failures. */
  onConfirm: (userIds: readonly UserId[]) => Promise<unknown>;
}

/** Shows nine people to choose from, with a button for other ones. */
export function UserBatchPicker({ onConfirm }: UserBatchPickerProps) {
  const gateway = useHolder(Gateway);
  const suggested = useController(() => new SuggestedPeople(gateway));
  const [busy, run] = useBusy();
  const batch = suggested.batch.value;
  const chosen = suggested.chosen.value;
  // A failure replaces the whole picker, buttons included. Its action loads again from the same
  // position, because a failed load does not move on.
  if (batch.kind === 'failed') {
    return <EmptyStateView message={failureText(batch.error)} action={() => suggested.loadUserBatch()} />;
  }
  // The cards give way to a spinner during a load, but the row of buttons stays. Both buttons are
  // off then, as the selection has just been emptied. After the load, confirming is possible
  // without a selection too, and onConfirm then receives an empty list.
  const loading = batch.kind === 'loading';
  return (
    <div class="user-batch">
      {loading ? (
        <Center height={530}>
          <Spinner />
        </Center>
      ) : (
        <div class="user-batch-cards" inert={busy}>
          {batch.people.map(({ profile, roomId }) => (
            <PersonCard
              key={profile.id}
              profile={profile}
              live={roomId !== null}
              chosen={chosen.includes(profile.id)}
              onChoose={(choose) => suggested.choose(profile.id, choose)}
            />
          ))}
        </div>
      )}
      <div class="user-batch-actions">
        <Pressable
          class="user-batch-change"
          disabled={busy || loading}
          onPress={() => void suggested.loadUserBatch()}
        >
          {texts.otherPeople}
        </Pressable>
        <Box grow={1}>
          <PrimaryButton
            commits // it lies under the button that signs in
            label={fillText(texts.follow, { count: chosen.length })}
            busy={busy}
            enabled={!loading}
            onPress={() => void run(() => onConfirm(chosen))}
            width="100%"
            height={44}
            radius={22}
            labelStyle={{ size: 'medium' }}
          />
        </Box>
      </div>
    </div>
  );
}

interface PersonCardProps {
  profile: UserProfile;
  /** Whether the person has an open room. */
  live: boolean;
  /**
   * Comes from the shared selection; the card keeps no state of its own, so a new batch starts
   * with nothing ticked.
   */
  chosen: boolean;
  /**
   * Receives the state wanted after the press, not the present one: an unselected card passes
   * true.
   */
  onChoose: (chosen: boolean) => void;
}

/**
 * The whole card acts as one checkbox, named after the person. A displayName of null becomes
 * undefined, which leaves the label out.
 */
function PersonCard({ profile, live, chosen, onChoose }: PersonCardProps) {
  return (
    <Pressable
      role="checkbox"
      selected={chosen}
      class="person-card"
      label={profile.displayName ?? undefined}
      onPress={() => onChoose(!chosen)}
    >
      <LiveAvatar profile={profile} size={60} live={live} />
      <b>{profile.displayName}</b>
      <span>{fillText(sharedTexts.userId, { id: profile.id })}</span>
      <i>{chosen && <Icon name="check" size={12} color={colors.lightText} />}</i>
    </Pressable>
  );
}
