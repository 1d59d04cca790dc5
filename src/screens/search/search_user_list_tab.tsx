/*
 * Lists the people found by a search, each with an avatar, badges, signature and follow button.
 * Rows come from state.users, but each is drawn from the profile that Relations returns for it,
 * the same object to which SearchState passes the people in its replies. A tap on a row is
 * reported before the profile opens.
 */
import { useMemo } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import { Relations } from '#account/people/relations.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { FollowButton, PersonRow } from '#screens/profile/person_row.tsx';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { nothingFound } from './nothing_found.tsx';
import { SearchTab } from './search_reply.ts';
import type { SearchState } from './search_state.ts';
import { texts } from './texts.ts';

export function SearchUserListTab({ state }: { state: SearchState }) {
  const openProfile = useOpenProfile();
  const renderUser = useMemo(() => {
    const open = (profile: UserProfile, at: number) => {
      // The position is the index in the loaded list, counted from 0 across its pages.
      state.reportSearchResultTap(SearchTab.users, profile.id, at);
      openProfile(profile);
    };
    return (profile: UserProfile, at: number) => (
      <FoundUser profile={profile} onPress={() => open(profile, at)} />
    );
  }, [state]);
  return (
    <RefreshList
      list={state.users}
      keyOf={({ id }) => id}
      renderItem={renderUser}
      header={<div style={{ height: 10 }} />}
      empty={nothingFound}
    />
  );
}

/**
 * Kept outside the component, so each row gets the same array on each render.
 */
const BADGES = ['gender'] as const;

function FoundUser({ profile: listed, onPress }: { profile: UserProfile; onPress: () => void }) {
  // All parts of the row, the follow button included, use this profile and not the listed one, so
  // they cannot disagree with each other.
  const profile = useHolder(Relations).current(listed);
  const account = useHolder(AccountStateStore);
  const { id, signature } = profile;
  // A missing or empty signature leaves out the line below the name. The signed-in person can turn
  // up in the results too, and that row has no follow button.
  return (
    <PersonRow
      profile={profile}
      height={72}
      onPress={onPress}
      avatar={<DecoratedAvatar profile={profile} size={50} />}
      beside={<UserBadgeRow profile={profile} kinds={BADGES} />}
      below={
        signature && (
          <Text size="compact" weight={500} color={colors.faintText} lines={1}>
            {signature}
          </Text>
        )
      }
    >
      {id !== account.userId && (
        <FollowButton
          profile={profile}
          followed={texts.followed}
          followedNamed={texts.followedNamed}
          width={68}
        />
      )}
    </PersonRow>
  );
}
