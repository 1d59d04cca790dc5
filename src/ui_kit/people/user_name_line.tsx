import { CurrentUserStore } from '#account/current_user_store.ts';
import type { DecorationStyle } from '#data/current_user_profile.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { Text, type TextProps } from '../text.tsx';
import { texts } from '../texts.ts';
import { useHolder } from '../use_holder.tsx';
import './user_name_line.css';

type Look = Omit<TextProps, 'children' | 'lines' | 'class'>;

export interface UserNameLineProps extends Look {
  profile: Pick<UserProfile, 'displayName' | 'nameDecorationId'>;
  /** The person does not show their name. */
  masked?: boolean;
}

/** A person's name on one line, with the colours that they have earned for it. */
export function UserNameLine({ profile, masked = false, ...look }: UserNameLineProps) {
  const { displayName, nameDecorationId } = profile;
  if (!masked && nameDecorationId !== null) {
    return <DecoratedName {...look} name={displayName} decorationId={nameDecorationId} />;
  }
  return (
    <Text {...look} lines={1}>
      {masked ? texts.maskedName : displayName}
    </Text>
  );
}

function DecoratedName({
  name,
  decorationId,
  ...look
}: Look & { name: string | null; decorationId: number }) {
  const decoration = useHolder(CurrentUserStore).decorationsById.value.get(decorationId);
  return (
    <Text {...look} {...(decoration && inColors(decoration, look.style))} lines={1}>
      {name}
    </Text>
  );
}

function inColors({ colors, animated }: DecorationStyle, style: TextProps['style']) {
  const [first] = colors;
  if (!first) return undefined;
  return {
    class: animated ? 'decorated-name animated' : 'decorated-name',
    // The first colour again at the end: the shine goes round without a seam.
    style: { ...style, '--name-colors': [...colors, first].join(', ') } as TextProps['style'],
  };
}
