/*
 * Lays out a person's card and keeps it in step with the profile cache. `useLatestProfile` picks
 * the newest profile and counts arrivals of new data; that count is part of the keys of the chips
 * and counts, so an arrival rebuilds them and lets them animate in. `useProfileLinks` turns taps
 * on badges and chips into links, most of them from the user's settings. The background comes
 * separately, from the material catalogue. For a masked person the cache is not watched, and the
 * id, counts, actions and decorations are left out.
 */
import { useMemo, useRef } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { ProfileCache } from '#account/people/profile_cache.ts';
import { Relations } from '#account/people/relations.ts';
import { withExtraQueryParameters } from '#core/query.ts';
import { sameValue } from '#core/same_value.ts';
import { textTable } from '#core/text_table.ts';
import { formatCompactCount } from '#core/time_formats.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { type ConfigListBundle, DecorationPlace, DecorationReason } from '#data/config_list_bundle.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { FanBadge } from '#data/rooms/room_detail.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { CatalogueMedia } from '../catalogue/catalogue_media.tsx';
import { useOpenLink } from '../links/open_link.ts';
import { texts } from '../texts.ts';
import type { AvatarLook } from './avatar_decoration.ts';
import { DecoratedAvatar } from './decorated_avatar.tsx';
import { ProfileActionBar, type ProfileActions } from './profile_action_bar.tsx';
import './profile_card.css';
import { hasStatChips, ProfileStatChips } from './profile_stat_chips.tsx';
import { type ProfileBadgeKind, UserBadgeRow } from './user_badge_row.tsx';
import { UserIdButton } from './user_id_button.tsx';
import { UserNameLine } from './user_name_line.tsx';

/** The query that opens the membership page at its section on grades and noble ranks. */
const gradeQuery = textTable({ key: 'tab', value: 'grade' });

interface ProfileCardProps extends ProfileActions {
  profile: UserProfile;
  /** The person hides who they are: the card shows little and offers no actions. */
  masked?: boolean;
  /** What the person has earned in the current room. */
  inRoom?: AvatarLook['inRoom'];
  /** Their badge as a fan of the current room. */
  fan?: FanBadge;
}

/** A person's profile card, for a sheet. Updates as more of the profile loads. */
export function ProfileCard({ profile: given, masked = false, inRoom, fan, ...actions }: ProfileCardProps) {
  const { profile, arrival } = useLatestProfile(given, masked);
  const own = useHolder(AccountStateStore).userId === profile.id;
  const links = useProfileLinks();
  // At 0 the sections appear together with the card; from 1 on, the extra class marks them as
  // newly arrived.
  const section = arrival > 0 ? 'section newer' : 'section';
  const { followingCount, followerCount, likedCount } = profile;
  return (
    <div class="profile-card">
      <div class="ground" />
      <div class="decoration">
        {masked ? <div class="mask" /> : <ProfileCardDecorations profile={profile} />}
      </div>
      <div class="face">
        <DecoratedAvatar
          profile={profile}
          size={80}
          place={120}
          masked={masked}
          badges={false}
          inRoom={inRoom}
        />
      </div>
      <UserNameLine
        profile={profile}
        masked={masked}
        size="large"
        weight={600}
        color={colors.darkText}
        style={{ maxWidth: 'calc(100% - 40px)' }}
      />
      <UserBadgeRow
        profile={profile}
        fan={fan}
        masked={masked}
        onPress={links.openBadge}
        style={{ justifyContent: 'center', margin: '10px 20px 0' }}
      />
      {!masked && (
        <>
          <ProfileIdRow profile={profile} />
          {hasStatChips(profile) && (
            <div key={`chips ${arrival}`} class={section}>
              <ProfileStatChips profile={profile} onGrade={links.openGrades} onRank={links.openLink} />
            </div>
          )}
          <div key={`counts ${arrival}`} class={`${section} counts`}>
            <Count label={texts.following} count={followingCount} />
            <Count label={texts.followers} count={followerCount} />
            <Count label={texts.liked} count={likedCount} />
          </div>
          {!own && (
            <div class="section actions">
              <ProfileActionBar profile={profile} {...actions} />
            </div>
          )}
        </>
      )}
    </div>
  );
}

/** `arrival` counts the loads of new data, which animate in. Following the person does not count. */
function useLatestProfile(given: UserProfile, masked: boolean) {
  const profiles = useHolder(ProfileCache);
  const relations = useHolder(Relations);
  // Kept between renders so that the card stays with one watched value, and looked up again when
  // the person or `masked` changes.
  const watched = useMemo(
    () => (masked ? undefined : profiles.watchUserProfile(given.id)),
    [profiles, given.id, masked],
  );
  // The cached profile wins. Before there is one, and for a masked person, the given profile is
  // passed through `Relations`.
  const profile = watched?.value ?? relations.current(given);
  // A ref and not state, because it is written while rendering, and setting state there would
  // start another render.
  const last = useRef({ profile, arrival: 0 });
  const { profile: before, arrival } = last.current;
  // A `followingCount` that goes from 3 to 4 with `followed` unchanged is an arrival. A value in
  // which `followed` differs is not, and neither is a new object with equal contents, so rendering
  // twice with one profile counts nothing.
  const more = profile.followed === before.followed && !sameValue(profile, before);
  // Stored even when nothing arrived, so that the next comparison starts from what was shown last.
  last.current = { profile, arrival: more ? arrival + 1 : arrival };
  return last.current;
}

function useProfileLinks() {
  const { profile: settings } = useHolder(CurrentUserStore);
  const open = useOpenLink();
  const layers = useLayers();
  // An empty link stands for a missing or unusable one and gets a toast, so the callers need no
  // check of their own.
  const openLink = (link: string) => {
    if (link) open(link);
    else layers.toast(texts.noLink); // a room ignores invalid links
  };
  const openGrades = () => {
    // Read at the tap and not while rendering, so the link comes from the settings of that moment.
    // Missing settings or an address that cannot be parsed end in the toast.
    const page = tryParseUri(settings.peek()?.vipUrl);
    openLink(page ? withExtraQueryParameters(page, { [gradeQuery.key]: gradeQuery.value }).href : '');
  };
  const openBadge = (kind: ProfileBadgeKind) => {
    const { vipUrl, levelUrl, certificationUrl } = settings.peek() ?? {};
    // The kinds exclude each other, so at most one branch runs. `grade` and `vip` share an
    // address, but `grade` adds `tab=grade` to it.
    if (kind === 'grade') openGrades();
    if (kind === 'vip') openLink(vipUrl ?? '');
    if (kind === 'level') openLink(levelUrl ?? '');
    if (kind === 'certified') openLink(certificationUrl ?? '');
  };
  return { openLink, openGrades, openBadge };
}

function ProfileIdRow({ profile: { id, location } }: { profile: UserProfile }) {
  return (
    <div class="id-row">
      {location && (
        <span>
          <Icon name="location" size={14} />
          {location}
        </span>
      )}
      <UserIdButton id={id} />
    </div>
  );
}

function Count({ label, count }: { label: string; count: number | null }) {
  // Null means that the count is unknown, and it is left out; 0 is still shown.
  if (count === null) return null;
  return (
    <span>
      <b>{formatCompactCount(count, { decimals: 2, words: true })}</b>
      {label}
    </span>
  );
}

/** The card's background for the person's rank, and the skin that they chose. */
function ProfileCardDecorations({ profile }: { profile: UserProfile }) {
  const catalogue = useHolder(MaterialCatalogStore).catalogue.value;
  if (!catalogue) return null;
  const ground = findGround(catalogue, profile);
  const skin = profile.cardSkinId
    ? catalogue.cardSkins.find(({ id }) => id === profile.cardSkinId)
    : undefined;
  return (
    <>
      {ground && (
        <div class="earned">
          <CatalogueMedia entry={{ imageUrl: ground.imageUrl, movie: null }} height="100%" />
        </div>
      )}
      {skin && (skin.imageUrl || skin.movie) && (
        <div class="skin">
          <CatalogueMedia entry={skin} height="100%" />
        </div>
      )}
    </>
  );
}

function findGround({ decorations }: ConfigListBundle, { grade, nobleId }: UserProfile) {
  // Takes the first match in catalogue order. The picture is part of the condition, so an entry
  // without one is passed over and the search goes on. A grade of 0 is looked up like any other,
  // as only null is ruled out.
  const find = (reason: DecorationReason, id: number | null) =>
    decorations.find(
      (entry) =>
        entry.place === DecorationPlace.profileCard &&
        entry.reason === reason &&
        id !== null &&
        entry.ids.includes(id) &&
        entry.imageUrl,
    );
  // Noble rank goes before grade. The grade also steps in when the noble rank has no picture: with
  // `nobleId` 2 in no entry and `grade` 130 in one, the entry for 130 is used.
  return find(DecorationReason.noble, nobleId) ?? find(DecorationReason.grade, grade);
}
