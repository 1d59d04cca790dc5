/*
 * Composes the profile tab from two independently loaded records, the account and the menu. The
 * header shows either the account or a message with a retry, and the menu area is left out only
 * when both records are missing. The parts read the stores from the holder scope themselves, and
 * all plain page changes go through one small hook. The follower counters also mark the account
 * store as stale after a visit, so that the numbers are loaded again.
 */
import { AccountStateStore } from '#account/account_state_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { ProfileMenuStore } from '#account/people/profile_menu_store.ts';
import { formatCompactCount } from '#core/time_formats.ts';
import type { AccountRecord } from '#data/people/account_record.ts';
import { type PlainRoute, RouteName } from '#data/route_name.ts';
import { useBalance } from '#shared/coins/use_balance.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { UserIdButton } from '#shared/people/user_id_button.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { CoinArt } from '#ui_kit/pictures/illustration.tsx';
import { HillsArt } from './hills_art.tsx';
import { ProfileMenu } from './profile_menu.tsx';
import './profile_tab_page.css';
import { texts } from './texts.ts';

/** The tab of the signed-in person: profile, counters, balance and menu. */
export function ProfileTabPage() {
  const store = useHolder(AccountStateStore);
  useFresh(store);
  // Null until the account is known. The menu does not depend on it: with a menu but no account,
  // the header shows the missing message and the menu still appears below it.
  const account = store.accountRecord.value;
  const menu = useHolder(ProfileMenuStore).menu.value; // if both are missing, one message is enough
  const open = useOpenPage();
  return (
    <div class="profile-tab">
      <header class="profile-header">
        <Pressable class="profile-hills" label={texts.ownProfile} onPress={open(RouteName.ownProfile)}>
          <HillsArt />
        </Pressable>
        <Pressable class="profile-settings" label={texts.settings} onPress={open(RouteName.settings)}>
          <Icon name="settings" size={21} />
        </Pressable>
        {account ? <Account account={account} /> : <AccountMissing />}
      </header>
      {(account || menu) && <ProfileMenu />}
    </div>
  );
}

/**
 * Returns a function in two steps: open(route) builds the press handler and only the press itself
 * navigates. Without the inner function, rendering would already push the page. The handler drops
 * the promise of the push, so use it only where nothing has to follow the visit.
 */
function useOpenPage() {
  const navigation = useNavigation();
  return (route: PlainRoute) => () => void navigation.push(route);
}

/** Shows only after the service has not answered for a while. */
function AccountMissing() {
  const account = useHolder(AccountStateStore);
  const menu = useHolder(ProfileMenuStore);
  const run = useRunAction();
  // Requests both records at once, because this message also speaks for a missing menu. The menu
  // is requested even if it has already loaded. The combined promise rejects as soon as one of the
  // two requests does.
  const reload = () => Promise.all([account.refreshCurrentUser(), menu.refresh()]);
  return (
    <div class="profile-missing">
      <EmptyStateView
        message={texts.profileMissing}
        action={() => run(reload, undefined, { overlay: false })}
      />
    </div>
  );
}

/**
 * Needs a loaded account, so the page mounts it only when the record is not null. The avatar and
 * the name share one handler and both lead to editing the profile.
 */
function Account({ account }: { account: AccountRecord }) {
  const open = useOpenPage();
  const edit = open(RouteName.profileEdit);
  return (
    <div class="profile-account">
      <div class="profile-person">
        <DecoratedAvatar profile={account} size={100} place={120} onPress={edit} />
        <div>
          <Pressable class="profile-name" onPress={edit}>
            <UserNameLine profile={account} size="title" weight={600} />
            {account.underReview && <span class="profile-review">{texts.underReview}</span>}
          </Pressable>
          <UserBadgeRow profile={account} style={{ marginTop: 8 }} />
          <UserIdButton id={account.id} class="profile-id">
            <Icon name="copy" size={15} />
          </UserIdButton>
        </div>
      </div>
      <Counters account={account} />
      <div class="profile-cards">
        <Pressable onPress={open(RouteName.wallet)}>
          <span class="profile-card-title">{texts.wallet}</span>
          <Icon name="wallet" size={30} />
        </Pressable>
        <Pressable onPress={open(RouteName.topUp)}>
          <span>
            {texts.coins}
            <Coins />
          </span>
          <CoinArt size={30} />
        </Pressable>
      </div>
    </div>
  );
}

/** Numbers of followers and followed people. Reloaded after a visit to their lists. */
function Counters({ account }: { account: AccountRecord }) {
  const navigation = useNavigation();
  const openLink = useOpenLink();
  const store = useHolder(AccountStateStore);
  const { profile } = useHolder(CurrentUserStore);
  // Waits for the push to settle before marking the account as stale; marking it earlier would let
  // the numbers reload before the person has changed anything in the list. If the push rejects,
  // the mark is skipped.
  const openPeople = async (route: PlainRoute) => {
    await navigation.push(route);
    store.markStale();
  };
  // The address is read at the moment of the press, with peek, so this component does not
  // subscribe to the profile. With no profile or no address, the opener receives an empty string.
  const openLevel = () => openLink(profile.peek()?.levelUrl ?? '');
  return (
    <div class="profile-counters">
      <Counter label={texts.level} count={account.level} onPress={openLevel} />
      <Counter
        label={texts.followed}
        count={account.followingCount}
        onPress={() => openPeople(RouteName.following)}
      />
      <Counter
        label={texts.followers}
        count={account.followerCount}
        onPress={() => openPeople(RouteName.followers)}
      />
    </div>
  );
}

/**
 * A null count is shown like zero, so a number the service did not give looks the same as none.
 */
function Counter({ label, count, onPress }: { label: string; count: number | null; onPress: () => void }) {
  return (
    <Pressable onPress={onPress}>
      <b>{formatCompactCount(count ?? 0, { decimals: 2 })}</b>
      {label}
    </Pressable>
  );
}

function Coins() {
  const balance = useBalance();
  // The dash stands for a balance that is not known yet. A known balance of 0 is kept and shown as
  // 0, because ?? replaces only null and undefined.
  return <b class="profile-coins">{balance?.coins ?? texts.noCoins}</b>;
}
