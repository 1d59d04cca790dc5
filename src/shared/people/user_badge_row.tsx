/*
 * Turns a profile into a row of small badges. `UserBadgeRow` settles which kinds are wanted and in
 * what order, then `ProfileBadge` decides for each kind whether the profile has something to show,
 * and returns null if not. Labels and catalogue badges are known in the profile by id alone, so
 * their components look up the details in stores that may still be empty. The other kinds need
 * just the profile or the given fan badge.
 */
import type { CSSProperties, VNode } from 'preact';
import { useState } from 'preact/hooks';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { fillText } from '#core/text_table.ts';
import { Gender, type UserProfile } from '#data/people/user_profile.ts';
import type { FanBadge as Fan } from '#data/rooms/room_detail.ts';
import { Icon, type IconName } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { LoopingMovie } from '../catalogue/looping_movie.tsx';
import { texts } from '../texts.ts';
import { CertifiedBadge, FanBadge, GradeBadge, VipBadge } from './badges.tsx';
import { textColorOn } from './text_color_on.ts';
import './user_badge_row.css';

/** The kinds of small badges for a profile, in display order. */
export const profileBadgeKinds = [
  'gender',
  'label',
  'badge',
  'vip',
  'grade',
  'level',
  'certified',
  'fan',
] as const;
/**
 * Derived from the list, so a new kind added there must also get a case in `ProfileBadge`.
 */
export type ProfileBadgeKind = (typeof profileBadgeKinds)[number];

interface UserBadgeRowProps {
  profile: UserProfile;
  /** Defaults to all kinds. */
  kinds?: readonly ProfileBadgeKind[];
  withoutGrade?: boolean;
  /** The person's badge as a fan of the room that shows them. */
  fan?: Fan;
  /** The person hides who they are, so no badges are shown. */
  masked?: boolean;
  /** Leaves out the badges that do not fit into one line. */
  oneLine?: boolean;
  /** Makes the badges that have a page buttons. */
  onPress?: (kind: ProfileBadgeKind) => void;
  style?: CSSProperties;
}

export function UserBadgeRow({ kinds = profileBadgeKinds, masked, oneLine, ...props }: UserBadgeRowProps) {
  // Returns before the container is made, so a masked person leaves no empty row behind.
  if (masked) return null;
  // Filters a caller's own `kinds` as well as the default, so `withoutGrade` wins even when the
  // grade was asked for.
  const shown = props.withoutGrade ? kinds.filter((kind) => kind !== 'grade') : kinds;
  return (
    <div class={oneLine ? 'user-badges one-line' : 'user-badges'} style={props.style}>
      {shown.map((kind) => (
        <ProfileBadge key={kind} kind={kind} {...props} />
      ))}
    </div>
  );
}

type BadgeProps = Pick<UserBadgeRowProps, 'profile' | 'fan' | 'onPress'> & { kind: ProfileBadgeKind };

function ProfileBadge({ profile, kind, fan, onPress }: BadgeProps) {
  const { equipped, vip, vipLevel, grade, level, certified } = profile;
  // Used for the member, grade, level and certified badges. The gender, label, catalogue and fan
  // badges stay plain even when `onPress` is given.
  const withPage = (badge: VNode) =>
    onPress ? <Pressable onPress={() => onPress(kind)}>{badge}</Pressable> : badge;
  switch (kind) {
    case 'gender':
      return <GenderBadge profile={profile} />;
    case 'label':
      // An id of null or 0 shows nothing. A negative id passes this test and is dealt with in
      // `LabelBadge`.
      return equipped.labelId ? <LabelBadge labelId={equipped.labelId} /> : null;
    case 'badge':
      return equipped.badgeId ? <CatalogueBadge badgeId={equipped.badgeId} /> : null;
    case 'vip':
      return vip ? withPage(<VipBadge level={vipLevel} />) : null;
    case 'grade':
      // Grade 0 has a badge, unlike level 0 below. Negative grades are left out.
      return grade !== null && grade >= 0 ? withPage(<GradeBadge grade={grade} />) : null;
    case 'level':
      return level !== null && level >= 1
        ? withPage(<Chip text={fillText(texts.level, { level })} color="#2f7fd1" />)
        : null;
    case 'certified':
      return certified ? withPage(<CertifiedBadge />) : null;
    case 'fan':
      return fan ? <FanBadge badge={fan} /> : null;
  }
}

interface ChipProps {
  icon?: IconName;
  text?: string;
  color: string;
  /** The accessible name, where the text alone says too little. */
  label?: string;
}

function Chip({ icon, text, color, label }: ChipProps) {
  // The inline padding is set just for a chip with one part: 8 px at the sides for text alone, 2
  // px for an icon alone. With both, the key is absent, so the stylesheet's padding is not
  // overridden.
  const style = { background: color, ...(icon && text ? undefined : { padding: text ? '0 8px' : '0 2px' }) };
  return (
    <span class="user-badge" style={style} {...(label && { role: 'img', 'aria-label': label })}>
      {icon && <Icon name={icon} size={14} />}
      {text}
    </span>
  );
}

function GenderBadge({ profile: { gender, birthday } }: { profile: UserProfile }) {
  // An unset gender hides the whole badge, the age included, even if the birthday is known.
  if (!gender) return null;
  const age = ageInYears(birthday);
  const [name, color, icon] =
    gender === Gender.female
      ? ([texts.female, '#ff5382', 'female'] as const)
      : ([texts.male, '#6264ff', 'male'] as const);
  // The chip shows an icon and a bare number, so the label spells out what they mean. An age of 0
  // is kept, since it is compared with null and becomes the non-empty text "0".
  const label = age === null ? name : fillText(texts.genderAndAge, { gender: name, age });
  return <Chip icon={icon} text={age === null ? undefined : String(age)} color={color} label={label} />;
}

/** The difference of the calendar years, whatever the day. */
export function ageInYears(birthday: Date | null, now = new Date()): number | null {
  // An unknown birthday becomes -1, so it shares the null result with a birthday in a future year.
  // Someone born in December 2000 counts as 20 from 1 January 2020, and someone born this year as
  // 0.
  const years = birthday ? now.getFullYear() - birthday.getFullYear() : -1;
  return years < 0 ? null : years;
}

/** A label that the person chose. The loaded settings may not contain it. */
function LabelBadge({ labelId }: { labelId: number }) {
  const { profile } = useHolder(CurrentUserStore);
  const label = profile.value?.labels.find(({ id }) => id === labelId);
  // Separates a label that cannot be found from settings that have not loaded. While they are null
  // nothing is drawn, so the star does not flash up before the real label; once they are there, an
  // id without a label gets the star. A negative id gets it at once.
  const unknown = labelId < 0 || profile.value !== null; // valid ids are not negative
  if (!label) return unknown ? <Chip icon="star" color="#5b5670" label={texts.label} /> : null;
  const color = label.color ?? '#5b5670';
  // An outlined label uses its colour for border and text. A filled one uses it as the ground, so
  // the text colour has to be worked out from it to stay readable.
  const style = label.outlined
    ? { border: `1px solid ${color}`, color }
    : { background: color, color: textColorOn(color) };
  return (
    <span class="user-badge" style={{ ...style, fontWeight: 600 }}>
      <Icon name="star" size={14} filled />
      {label.text}
    </span>
  );
}

/**
 * The fixed height of a catalogue badge in pixels, and also its width until the picture's size is
 * known.
 */
const BADGE_HEIGHT = 20;

/** A badge from the catalogue, in its own proportions. */
function CatalogueBadge({ badgeId }: { badgeId: number }) {
  const { catalogue } = useHolder(MaterialCatalogStore);
  const [width, setWidth] = useState(BADGE_HEIGHT);
  const badge = catalogue.value?.badges.find(({ id }) => id === badgeId);
  // Covers both a catalogue that has not loaded and an id that it does not contain. There is no
  // substitute here, unlike for labels.
  if (!badge) return null;
  // Starts as a square and takes its true proportions on loading: a picture of 90 by 30 gets a
  // width of 20 * 90 / 30 = 60. Until then `contain` keeps it from being stretched or cropped.
  const picture = (
    <RemoteImage
      src={badge.imageUrl}
      width={width}
      height={BADGE_HEIGHT}
      fit="contain"
      instead=""
      onLoad={(size) => setWidth((BADGE_HEIGHT * size.width) / size.height)}
    />
  );
  if (!badge.movie) return picture;
  // The still picture is handed over as the movie's substitute, so the badge has something to show
  // when the movie does not.
  return <LoopingMovie material={badge.movie} width="auto" height={BADGE_HEIGHT} instead={picture} />;
}
