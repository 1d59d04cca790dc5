import type { ComponentChildren } from 'preact';
import type { UserProfile } from '#data/people/user_profile.ts';
import { nameOf } from '#shared/people/name_of.ts';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Row } from '#ui_kit/frame/layout.tsx';
import './person_row.css';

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
      {row.avatar}
      <div class="words">
        <Row gap={6}>
          <UserNameLine profile={profile} masked={masked} size={16} weight={500} color="var(--nameText)" />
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
  width?: number;
  onPress: () => void;
}

export function RowButton({ label, name, accent, width, onPress }: RowButtonProps) {
  return (
    <Pressable
      class={accent ? 'person-action accent' : 'person-action'}
      label={name}
      onPress={onPress}
      style={{ minWidth: width }}
    >
      {label}
    </Pressable>
  );
}
