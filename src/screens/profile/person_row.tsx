import type { ComponentChildren } from 'preact';
import { fillText } from '#core/text_table.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { nameOf } from '#shared/people/name_of.ts';
import { useOpenProfile, useSetFollowed } from '#shared/people/use_people.ts';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Row } from '#ui_kit/frame/layout.tsx';
import './person_row.css';
import { texts } from './texts.ts';

interface PersonRowProps {
  profile: UserProfile;
  height: number;
  avatar: ComponentChildren;
  masked?: boolean;
  /** Content after the name. */
  beside?: ComponentChildren;
  /** Content of the line below the name. */
  below: ComponentChildren;
  /** Replaces opening the person's page. */
  onPress?: () => void;
  /** Buttons at the end of the row. */
  children?: ComponentChildren;
}

/** A row in a list of people. A tap opens the person's page. */
export function PersonRow({ profile, masked, ...row }: PersonRowProps) {
  const openProfile = useOpenProfile();
  const name = nameOf({ ...profile, masked });
  const open = row.onPress ?? (() => openProfile(profile));
  return (
    <div class="person-row" style={{ height: row.height }}>
      <Pressable class="open" label={name} onPress={open} />
      <div class="picture">{row.avatar}</div>
      <div class="words">
        <Row gap={6}>
          <UserNameLine profile={profile} masked={masked} size="large" weight={500} color="var(--nameText)" />
          {row.beside}
        </Row>
        {row.below}
      </div>
      {row.children}
    </div>
  );
}

interface RowButtonProps {
  label: ComponentChildren;
  name?: string;
  accent?: boolean;
  light?: boolean;
  width?: number;
  /** See `Pressable`. */
  since?: number;
  onPress: () => void;
}

export function RowButton({ label, name, accent, light, width, since, onPress }: RowButtonProps) {
  return (
    <Pressable
      class={`person-action${accent ? ' accent' : ''}${light ? ' light' : ''}`}
      label={name}
      commits // the row may have just come under the finger
      since={since}
      onPress={onPress}
      style={{ minWidth: width }}
    >
      {label}
    </Pressable>
  );
}

interface FollowButtonProps {
  profile: UserProfile;
  /** The label and the accessible name when the person is followed. `{name}` stands for their name. */
  followed: string;
  followedNamed: string;
  width: number;
}

/** Follows the person, or stops following them. */
export function FollowButton({ profile, width, ...words }: FollowButtonProps) {
  const setFollowed = useSetFollowed();
  const { id, followed } = profile;
  return (
    <RowButton
      label={followed ? words.followed : texts.followPerson}
      name={fillText(followed ? words.followedNamed : texts.followNamed, { name: profile.displayName || id })}
      accent={!followed}
      width={width}
      onPress={() => setFollowed(id, !followed)}
    />
  );
}
