import { CurrentUserStore } from '#account/current_user_store.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { Text, type TextProps } from '#ui_kit/text/text.tsx';
import { texts } from '../texts.ts';
import { DecoratedText } from './decorated_text.tsx';

type Look = Omit<TextProps, 'children' | 'lines' | 'class'>;

interface UserNameLineProps extends Look {
  profile: Pick<UserProfile, 'displayName' | 'nameDecorationId'>;
  /** The person hides their name. */
  masked?: boolean;
}

/** A person's name on one line, in its earned colours. */
export function UserNameLine({ profile, masked = false, ...look }: UserNameLineProps) {
  return (
    // The margin keeps the edge away from flowing colours: cut within a pixel, they leave a line there.
    <Text
      {...look}
      lines={1}
      style={{ minHeight: '1lh', minWidth: 0, overflow: 'clip', overflowClipMargin: '2px', ...look.style }}
    >
      {masked ? texts.maskedName : <UserName profile={profile} />}
    </Text>
  );
}

/** A person's name within a text, in its earned colours. */
export function UserName({ profile }: Pick<UserNameLineProps, 'profile'>) {
  const { displayName, nameDecorationId } = profile;
  if (nameDecorationId === null) return <>{displayName}</>;
  return <DecoratedName name={displayName ?? ''} decorationId={nameDecorationId} />;
}

function DecoratedName({ name, decorationId }: { name: string; decorationId: number }) {
  const decoration = useHolder(CurrentUserStore).decorationsById.value.get(decorationId);
  return <DecoratedText decoration={decoration}>{name}</DecoratedText>;
}
