/*
 * Lays out a picture beside a column of name and badges, with a follow button next to the name
 * under two conditions. The row keeps no follow state: a tap only hands the profile to `onFollow`,
 * and the button stays until the parent passes a profile whose `followed` is no longer `false`.
 */
import type { ComponentChildren } from 'preact';
import { AccountStateStore } from '#account/account_state_store.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Column, Row } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from '../texts.ts';
import { DecoratedAvatar } from './decorated_avatar.tsx';
import { UserNameLine } from './user_name_line.tsx';

interface UserSummaryRowProps {
  /**
   * `followed` has three states here: `null` means not known and hides the button just as `true`
   * does, which is why it is compared with `false` and not negated.
   */
  profile: UserProfile;
  onFollow: (profile: UserProfile) => void;
  /** Called when the picture is tapped. */
  onPress?: () => void;
  /** Shown below the name. */
  badges?: ComponentChildren;
}

/** A person's picture and name, with a follow button for people who are not followed yet. */
export function UserSummaryRow({ profile, onFollow, onPress, badges }: UserSummaryRowProps) {
  // One's own profile can carry `followed: false` too, so that field alone would offer a button to
  // follow oneself.
  const own = useHolder(AccountStateStore).userId === profile.id;
  return (
    <Row gap={10} style={{ minHeight: 60, padding: '4px 0' }}>
      <DecoratedAvatar profile={profile} size={52} onPress={onPress} />
      <Column grow={1} gap={4}>
        <Row>
          <UserNameLine profile={profile} size="title" weight={600} color="#fff" lineHeight={1.2} />
          {!own && profile.followed === false && (
            <Pressable
              onPress={() => onFollow(profile)}
              style={{
                flex: 'none',
                height: 20,
                margin: '0 5px',
                padding: '0 8px',
                borderRadius: 12,
                background: colors.accent,
              }}
            >
              <Text size="small" weight={600} color={colors.lightText}>
                {texts.follow}
              </Text>
            </Pressable>
          )}
        </Row>
        {badges}
      </Column>
    </Row>
  );
}
