/*
 * Builds a person's page from one DetailViewState, which comes from the account record for the
 * signed-in person and from a UserProfilePageHolder for others. ProfileView lays out the bar, the
 * header and the tabs for both, and shows its children as long as the state has no sections. One
 * PagePosition is shared by the tab bar and the pager, so either can change the section. The tabs
 * scroll separately under a common header, and scrollOthersAlong keeps their positions in step.
 */
import type { ComponentChildren, CSSProperties } from 'preact';
import { useMemo, useRef } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import { labeledItemList } from '#account/lists/labeled_item_lists.ts';
import { ProfileCache } from '#account/people/profile_cache.ts';
import {
  type DetailViewState,
  ownProfilePage,
  ProfileSectionKind,
  UserProfilePageHolder,
} from '#account/people/profile_page_holder.ts';
import { Relations } from '#account/people/relations.ts';
import type { UserId } from '#data/ids.ts';
import type { ProfileViewData } from '#data/people/profile_details.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { Gateway } from '#net/gateway.ts';
import { ItemCoverTile } from '#screens/items/item_cards.tsx';
import { useOpenItem } from '#screens/items/use_open_item.ts';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { TabBar } from '#ui_kit/controls/tab_bar.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { MissingRecord } from '#ui_kit/feedback/missing_record.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Center } from '#ui_kit/frame/layout.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer, usePageTitle } from '#ui_kit/layers/use_layers.ts';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { PagePosition } from '#ui_kit/pager/page_position.ts';
import { Pager } from '#ui_kit/pager/pager.tsx';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { ProfileFollowBar } from './profile_follow_bar.tsx';
import { ProfileCollapsedTitle, ProfileHeaderBackground, ProfileIdentityBlock } from './profile_header.tsx';
import './profile_page.css';
import { texts } from './texts.ts';

interface ProfilePageProps {
  userId: UserId;
  /** The profile as the previous page has it. */
  profile?: UserProfile;
}

/** A person's page: their photos, details, and what they have created. */
export function ProfilePage({ userId, profile }: ProfilePageProps) {
  const own = useHolder(AccountStateStore).userId;
  // The two cases are separate components because they call different hooks. For one's own id the
  // profile passed in is ignored, since the account record supplies the data.
  if (userId === own) return <OwnProfilePage />;
  return <OtherProfile userId={userId} profile={profile} />;
}

/** The signed-in person's own page. */
export function OwnProfilePage() {
  const account = useHolder(AccountStateStore);
  useFresh(account);
  const state = useMemo(() => ownProfilePage(account), [account]);
  return (
    <ProfileView state={state.value}>
      <MissingRecord record={account} />
    </ProfileView>
  );
}

function OtherProfile({ userId, profile }: { userId: UserId; profile?: UserProfile }) {
  const profiles = useHolder(ProfileCache);
  const relations = useHolder(Relations);
  // The profile from the previous page may be undefined; it is handed to the holder together with
  // the id, the cache and the relations.
  const holder = useController(() => new UserProfilePageHolder(userId, profile, profiles, relations));
  useFresh(holder);
  const state = holder.state.value;
  const failure = holder.failure.value;
  // The spinner or the failure is visible only while the state has no sections. A failure that
  // comes when sections are already there leaves the page as it is.
  return (
    <ProfileView state={state}>
      {failure === null ? (
        <Center padding={[40, 0]}>
          <Spinner />
        </Center>
      ) : (
        <EmptyStateView message={failureText(failure)} action={() => holder.loadOtherUserProfile()} />
      )}
    </ProfileView>
  );
}

/**
 * Heights of the header in pixels, handed to the styles as --head. The header of another person
 * also has to hold the follow bar.
 */
const OWN_HEAD = 300;
const OTHER_HEAD = 360;

/** `children` replace the sections until they are loaded. */
function ProfileView({ state, children }: { state: DetailViewState; children?: ComponentChildren }) {
  const layer = useLayer();
  const pages = useController(() => new PagePosition());
  const page = useRef<HTMLDivElement>(null);
  const { own, sections, viewData, userId } = state;
  usePageTitle(viewData?.profile.displayName);
  // The fallback covers the time before loading, when sections is empty and any index finds
  // nothing.
  const section = sections[pages.index.value] ?? ProfileSectionKind.information;
  // Both values depend on the state: for another person with the items tab selected they are 360px
  // and --profile-items.
  const style = { '--head': `${own ? OWN_HEAD : OTHER_HEAD}px`, '--scroll': `--profile-${section.name}` };
  // Functions, so that a tab's content is created when the pager asks for that page. The Record
  // type makes the compiler demand an entry for each section name.
  const views: Record<ProfileSectionKind['name'], () => ComponentChildren> = {
    information: () => <ProfileInfoTab viewData={viewData} />,
    items: () => <ProfileItemGridTab userId={userId} />,
  };
  // Scroll events of inner elements do not bubble, so the root listens in the capture phase to
  // hear from the scrollers inside the pages.
  return (
    <div
      ref={page}
      class="profile-page"
      style={style as CSSProperties}
      onScrollCapture={(event) => scrollOthersAlong(page.current, event.target as Element)}
    >
      <div class="bar">
        <Pressable class="profile-back" label={kitTexts.back} onPress={() => layer.stack.back()}>
          <Icon name="back" size={18} />
        </Pressable>
        <ProfileCollapsedTitle state={state} />
      </div>
      <div class="head">
        <ProfileHeaderBackground state={state} />
        <ProfileIdentityBlock state={state} />
        {!own && viewData && <ProfileFollowBar profile={viewData.profile} />}
        {sections.length > 0 && (
          <div class="tabs">
            <TabBar pages={pages} tabs={sections.map(({ name }) => texts[name])} />
          </div>
        )}
      </div>
      {sections.length > 0 ? (
        <Pager
          pages={pages}
          count={sections.length}
          near={1}
          renderPage={(index) => views[(sections[index] ?? ProfileSectionKind.information).name]()}
        />
      ) : (
        <>
          <div class="profile-spacer" />
          {children}
        </>
      )}
    </div>
  );
}

/** Applies the header's scroll position to the other tabs, so that it does not jump when they are shown. */
function scrollOthersAlong(page: HTMLElement | null, scrolled: Element): void {
  // Finds the information tab and the scrollers of virtual lists. The spread makes a real array,
  // which includes needs, and gives an empty one when the page is null.
  const scrollers = [...(page?.querySelectorAll('.profile-information, [data-virtuoso-scroller]') ?? [])];
  // Other elements inside the page can scroll as well and must not move the header. Writing
  // scrollTop in the loop below raises scroll events on the other tabs too; the check of
  // ariaHidden keeps a hidden tab from driving the one on show.
  if (!page || !scrollers.includes(scrolled) || scrolled.closest('.page')?.ariaHidden) return;
  const head = page.querySelector<HTMLElement>('.head')?.offsetHeight ?? 0;
  const bar = page.querySelector<HTMLElement>('.bar')?.offsetHeight ?? 0;
  // The distance the header travels before only the bar remains, for example 360 - 56 = 304. It is
  // measured from the elements, so it follows their real heights.
  const collapse = head - bar;
  // Where the browser lacks timeline-scope, the progress is passed to the styles as a number. A
  // scroll position of 152 out of 304 gives 0.5; further down the list the value goes above 1, as
  // it is not limited here.
  if (!CSS.supports('timeline-scope', 'none')) {
    page.style.setProperty('--moved', `${scrolled.scrollTop / collapse}`);
  }
  for (const other of scrollers) {
    if (other === scrolled) continue;
    // While the header is still moving, all tabs take the same position. Once it has collapsed,
    // another tab only has to be scrolled far enough to match that, and keeps its own place beyond
    // it. With a collapse of 304: at 100 the others go to 100; at 500 a tab at 0 goes to 304, and
    // one at 700 stays there.
    const top = scrolled.scrollTop < collapse ? scrolled.scrollTop : Math.max(other.scrollTop, collapse);
    if (other.scrollTop !== top) other.scrollTop = top;
  }
}

/**
 * The scroller and its spacer exist even without viewData; only the facts wait for it.
 */
function ProfileInfoTab({ viewData }: { viewData: ProfileViewData | null }) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it only when it can have the focus
    <div class="profile-information" tabIndex={0}>
      <div class="content">
        <div class="profile-spacer" />
        {viewData && (
          <div class="facts">
            <UserBadgeRow profile={viewData.profile} />
            {viewData.profile.signature && <p class="signature">{viewData.profile.signature}</p>}
            <VerificationBadgeRow {...viewData} />
          </div>
        )}
      </div>
    </div>
  );
}

function VerificationBadgeRow({ nameVerified, faceVerified }: ProfileViewData) {
  // Null means there is nothing to say about a check, while false is shown as not done. With
  // nameVerified true and faceVerified null, the row has just the name check; with both null, the
  // row and its heading are left out.
  if (nameVerified === null && faceVerified === null) return null;
  return (
    <div class="profile-verification">
      {texts.verification}
      {nameVerified !== null && <Verification name={texts.nameVerification} done={nameVerified} />}
      {faceVerified !== null && <Verification name={texts.faceVerification} done={faceVerified} />}
    </div>
  );
}

/**
 * An unfinished check differs by its icon as well as by the off class, so the difference does not
 * rest on styling alone.
 */
function Verification({ name, done }: { name: string; done: boolean }) {
  return (
    <span class={done ? '' : 'off'}>
      <Icon name={done ? 'check' : 'minus'} size={11} />
      {name}
    </span>
  );
}

const COLUMNS = 3;
const WIDE_COLUMNS = 6;
/**
 * The comparison is strict: a screen 520 wide still has 3 columns, one of 521 has 6.
 */
const WIDE = 520;

function ProfileItemGridTab({ userId }: { userId: UserId }) {
  const gateway = useHolder(Gateway);
  // Tied to userId, so another person gets another list. The same list is given to openItem along
  // with the tapped item.
  const items = useController(() => labeledItemList(gateway, { of: 'user', userId }), [userId]);
  const openItem = useOpenItem();
  return (
    <div class="profile-items">
      <RefreshList
        list={items}
        columns={screenMetrics.value.width > WIDE ? WIDE_COLUMNS : COLUMNS}
        gap={2}
        clamping
        keyOf={({ id }) => id}
        renderItem={(item) => (
          <div style={{ aspectRatio: 0.8 }}>
            <ItemCoverTile item={item} onPress={() => openItem(item, items, 'profile')} />
          </div>
        )}
        header={<div class="profile-spacer" />}
        empty={<EmptyStateView message={texts.noItems} />}
      />
    </div>
  );
}
