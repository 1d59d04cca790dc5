/*
 * Lists the people whom the signed-in person follows, each with a follow button and an avatar that
 * leads to their live room if they are in one. The list belongs to Relations and not to this page,
 * so it outlives a visit and is refreshed first when the page opens. The number in the title comes
 * separately, from the account record.
 */
import { AccountStateStore } from '#account/account_state_store.ts';
import { Relations } from '#account/people/relations.ts';
import type { ListedProfile } from '#data/people/listed_profile.ts';
import { RouteName } from '#data/route_name.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { LiveAvatar } from '#shared/people/live_avatar.tsx';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { FollowButton, PersonRow } from './person_row.tsx';
import { texts } from './texts.ts';

const BADGES = ['gender', 'label'] as const;

/** The people whom the signed-in person follows. */
export function FollowingPage() {
  const { listedProfiles } = useHolder(Relations);
  const account = useHolder(AccountStateStore);
  // Without a record this is zero, and the title then shows no number.
  const count = account.accountRecord.value?.followingCount ?? 0;
  useFresh(account);
  return (
    <PageFrame title={count > 0 ? `${texts.following}（${count}）` : texts.following} scrolls={false}>
      <RefreshList
        list={listedProfiles}
        refreshFirst
        keyOf={idOf}
        renderItem={renderPerson}
        empty={<EmptyStateView message={texts.followsNobody} />}
      />
    </PageFrame>
  );
}

/**
 * This and the renderer below are defined outside the component, so the list gets the same two
 * functions on each render.
 */
const idOf = ({ profile }: ListedProfile) => profile.id;
const renderPerson = (person: ListedProfile) => <FollowedPerson {...person} />;

function FollowedPerson({ profile: listed, roomId }: ListedProfile) {
  const navigation = useNavigation();
  // Drawn from the current profile, so an unfollow made here changes the button while the person
  // stays in the list. If followed is null, there is no button.
  const profile = useHolder(Relations).current(listed);
  // The avatar gets this handler whether or not there is a room, so the check for a room id is
  // made here, and a press without one goes nowhere.
  const openRoom = () => {
    if (roomId) void navigation.push(RouteName.liveRoom, { roomId });
  };
  return (
    <PersonRow
      profile={profile}
      height={100}
      avatar={
        <LiveAvatar profile={profile} size={64} badges={false} live={Boolean(roomId)} onOpenRoom={openRoom} />
      }
      below={<UserBadgeRow profile={profile} kinds={BADGES} />}
    >
      {profile.followed !== null && (
        <FollowButton
          profile={profile}
          followed={texts.followed}
          followedNamed={texts.followedNamed}
          width={88}
        />
      )}
    </PersonRow>
  );
}
