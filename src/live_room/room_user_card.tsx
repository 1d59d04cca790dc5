/*
 * Shows a bottom card for one person in the room, with avatar, name, counts, signature and up to
 * three buttons. It starts from the `user` handed in, which a cache lookup then replaces with a
 * fuller profile. That profile passes through `Relations`, and the result is what the card draws
 * and hands to the chat and profile callbacks. A masked person gets no lookup, counts, signature,
 * chat or follow button, and the avatar does not open a profile.
 */
import { AccountStateStore } from '#account/account_state_store.ts';
import { ProfileCache } from '#account/profile_cache.ts';
import { Relations } from '#account/relations.ts';
import { fillText } from '#core/text_table.ts';
import { formatLargeCount } from '#core/time_formats.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { PrimaryButton } from '#ui_kit/buttons.tsx';
import { Column, Row } from '#ui_kit/layout.tsx';
import { UserAvatarView } from '#ui_kit/people/user_avatar_view.tsx';
import { UserBadgeRow } from '#ui_kit/people/user_badge_row.tsx';
import { UserNameLine } from '#ui_kit/people/user_name_line.tsx';
import { useRunAction } from '#ui_kit/run_action.ts';
import { Text } from '#ui_kit/text.tsx';
import { colors } from '#ui_kit/theme.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { texts } from './texts.ts';

export interface RoomUserCardProps {
  user: UserProfile;
  /**
   * Takes no argument: the caller already knows whom the card is about.
   */
  onMention: () => void;
  /**
   * Gets the profile the card is showing, not the `user` prop, because the `aliasId` that makes
   * the chat button appear may have come with the later lookup.
   */
  onChat: (user: UserProfile) => void;
  onProfile: (user: UserProfile) => void;
}

/** Somebody in the room, and what one can do with them. */
export function RoomUserCard({ user, onMention, onChat, onProfile }: RoomUserCardProps) {
  const relations = useHolder(Relations);
  const known = useKnownProfile(user);
  // Without an account record the left side is undefined, so nobody counts as oneself and the row
  // of buttons is shown.
  const own = useHolder(AccountStateStore).accountRecord.value?.id === user.id;
  const run = useRunAction();
  // A missing `masked` counts as not masked; `useKnownProfile` tests it in the same way, so the
  // two must change together.
  const masked = user.masked === true;
  const profile = relations.current(known.value);
  // The direction comes from the `followed` flag of this render, the same one that sets the
  // button's label and colour, so a press does what the label said.
  const turn = () =>
    profile.followed ? relations.removeRelation(profile.id) : relations.followUser(profile.id);
  return (
    <Column
      gap={8}
      align="center"
      padding={[0, 20, 20, 20]}
      background={colors.card}
      style={{
        borderRadius: '16px 16px 0 0',
        marginTop: 44,
        paddingBottom: 'max(var(--inset-bottom), 20px)',
      }}
    >
      <div style={{ marginTop: -42 }}>
        <UserAvatarView
          profile={profile}
          size={84}
          masked={masked}
          onPress={masked ? undefined : () => onProfile(profile)}
        />
      </div>
      <UserNameLine profile={profile} masked={masked} size={18} weight={600} />
      <UserBadgeRow profile={profile} masked={masked} />
      {!masked && (
        <Row gap={18} margin={[2, 0]}>
          <Count label={texts.followers} count={profile.followerCount} />
          <Count label={texts.following} count={profile.followingCount} />
        </Row>
      )}
      {!masked && profile.signature && (
        <Text size={13} color={colors.greyText} align="center" lines={2}>
          {profile.signature}
        </Text>
      )}
      {!own && (
        <Row gap={10} width="100%" margin={[10, 0, 0, 0]}>
          <PrimaryButton
            label={texts.mention}
            width="33%"
            height={44}
            radius={22}
            color={colors.outline}
            onPress={onMention}
          />
          {!masked && profile.aliasId && (
            <PrimaryButton
              label={texts.chat}
              width="33%"
              height={44}
              radius={22}
              color={colors.outline}
              onPress={() => onChat(profile)}
            />
          )}
          {!masked && (
            <PrimaryButton
              label={profile.followed ? texts.followed : texts.follow}
              width="33%"
              height={44}
              radius={22}
              color={profile.followed ? colors.outline : colors.accent}
              onPress={() => run(turn, undefined, { overlay: false })}
            />
          )}
        </Row>
      )}
    </Column>
  );
}

/** A room tells little of those who are there: the rest comes a moment later. */
function useKnownProfile(user: UserProfile): ValueHolder<UserProfile> {
  const profiles = useHolder(ProfileCache);
  return useController(() => {
    const known = new ValueHolder(user);
    // For a masked person the room's own record stays in place and no profile is requested by id.
    if (user.masked !== true) {
      profiles.lookupCachedOrLoad(user.id).then(
        (profile) => {
          // The loaded profile replaces everything but `equipped`, which is kept as the room told
          // it, even when that is undefined.
          known.value = { ...profile, equipped: user.equipped };
        },
        () => {}, // then what the room told is shown
      );
    }
    return known;
  });
}

function Count({ label, count }: { label: string; count: number | null }) {
  // Null means the number is not known, and the label goes too; a count of 0 is still shown.
  if (count === null) return null;
  return (
    <Text size={13} color={colors.greyText}>
      {fillText(label, { count: formatLargeCount(count) })}
    </Text>
  );
}
