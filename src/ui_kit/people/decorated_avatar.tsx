/*
 * Draws a profile's picture in a square together with at most one decoration. findAvatarDecoration
 * picks the decoration from the catalogue and the profile, and fitAvatarSize then settles how
 * large the picture and a frame may be. A catalogue frame is drawn by CatalogueMedia over the same
 * square, while a sign sits at the picture's edge. The square stays as large as `place` whatever
 * is chosen, so the layout around it does not shift.
 */
import { useId } from 'preact/hooks';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { CatalogueMedia } from '../animation/catalogue_media.tsx';
import { Icon } from '../icon.tsx';
import { Pressable } from '../pressable.tsx';
import { useHolder } from '../use_holder.tsx';
import {
  type AvatarDecoration,
  type AvatarLook,
  findAvatarDecoration,
  fitAvatarSize,
} from './avatar_decoration.ts';

import './decorated_avatar.css';
import { UserAvatarView } from './user_avatar_view.tsx';

/** Of frames that do not tell theirs. */
const USUAL_FRAME = 300;

/**
 * The inherited fields go on to findAvatarDecoration as they are; `masked` also goes to the
 * picture, so that both hide the person together.
 */
export interface DecoratedAvatarProps extends AvatarLook {
  profile: UserProfile;
  size: number;
  /** The side of the square that a frame may fill; as large as the picture when not given. */
  place?: number;
  onPress?: () => void;
}

/** A person's picture with the frame that they wear, or the sign of what they have earned. */
export function DecoratedAvatar({ profile, size, place = size, onPress, ...look }: DecoratedAvatarProps) {
  // Null is accepted here: no catalogue frame is found then, but decorations that need no entry
  // still are.
  const catalogue = useHolder(MaterialCatalogStore).catalogue.value;
  const decoration = findAvatarDecoration(catalogue, profile, look);
  const framed = decoration?.kind === 'frame' || decoration?.kind === 'gradeFrame';
  // With a usual frame of 300, which is 1.25 times 240, a size and place of 48 give a picture of
  // 38.4 and a frame of 48. A place of 60 leaves the picture at 48 and makes the frame 60. Without
  // a frame, 240 by 240 stands for a factor of 1, so the picture is only held to the smaller of
  // size and place.
  const fitted = fitAvatarSize(size, place, framed ? frameSizeOf(decoration) : { width: 240, height: 240 });
  const content = (
    <>
      <UserAvatarView profile={profile} size={fitted.picture} masked={look.masked} />
      {framed ? (
        <Frame decoration={decoration} {...fitted} />
      ) : (
        decoration && <Sign {...decoration} size={size} place={place} />
      )}
    </>
  );
  const style = { width: place, height: place };
  // Without a handler this is a plain element and no button. LiveAvatar relies on that when it
  // puts the avatar inside a Pressable of its own.
  if (!onPress) {
    return (
      <div class="decorated-avatar" style={style}>
        {content}
      </div>
    );
  }
  return (
    <Pressable
      class="decorated-avatar"
      label={profile.displayName ?? undefined}
      onPress={onPress}
      style={style}
    >
      {content}
    </Pressable>
  );
}

function frameSizeOf(decoration: AvatarDecoration): { width: number; height: number } {
  const { width, height } = decoration.kind === 'frame' ? decoration.entry : { width: null, height: null };
  // Each side falls back by itself, and zero counts as not given, so fitAvatarSize does not divide
  // by zero.
  return { width: width || USUAL_FRAME, height: height || USUAL_FRAME };
}

function Frame({
  decoration,
  width,
  height,
}: {
  decoration: AvatarDecoration;
  width: number;
  height: number;
}) {
  return (
    <div class="frame">
      {decoration.kind === 'frame' ? (
        <CatalogueMedia entry={decoration.entry} width={width} height={height} />
      ) : (
        <GradeFrameArt highest={decoration.kind === 'gradeFrame' && decoration.grade === 7} size={width} />
      )}
    </div>
  );
}

/** A ring with lanterns: silver, or gold for the highest grades. */
function GradeFrameArt({ highest, size }: { highest: boolean; size: number }) {
  const id = useId();
  const [light, deep] = highest ? ['#ffe9a8', '#e39a2e'] : ['#eef2ff', '#8f93c9'];
  return (
    <svg viewBox="0 0 300 300" width={size} height={size} aria-hidden="true" fill="none">
      <defs>
        <linearGradient id={id} x1="0" y1="0" x2="1" y2="1">
          <stop offset="0" stop-color={light} />
          <stop offset="0.5" stop-color={deep} />
          <stop offset="1" stop-color={light} />
        </linearGradient>
      </defs>
      <circle cx="150" cy="150" r="127" stroke={`url(#${id})`} stroke-width="12" />
      <path d="M118 30l14 16 18-26 18 26 14-16 4 30h-72z" fill={`url(#${id})`} />
      <g fill="#ff7d6e" stroke={deep} stroke-width="3">
        <ellipse cx="52" cy="236" rx="15" ry="13" />
        <ellipse cx="248" cy="236" rx="15" ry="13" />
      </g>
    </svg>
  );
}

const signColors = ['#7b8794', '#3f9c6b', '#2f7fd1', '#8a4bd6', '#d9822b'];

/** At the lower right edge, and never larger than a third of the picture. */
function Sign({ size, place, ...props }: AvatarDecoration & { size: number; place: number }) {
  // A size of 48 gives 16, a third of it; from 60 on, a crown stays at 20.
  const side = Math.min(props.kind === 'vipBadge' ? 20 : 18, size / 3);
  // Half the space left around a centred picture: a place of 60 and a size of 48 put the sign 6 in
  // from the right and the bottom, at the picture's corner.
  const edge = (place - size) / 2;
  const look = { right: edge, bottom: edge, width: side, height: side, fontSize: side * 0.6 };
  if (props.kind === 'vipBadge') {
    return (
      <span class="sign" style={{ ...look, background: '#b7791f' }}>
        <Icon name="crown" size={side * 0.7} />
      </span>
    );
  }
  const grade = props.kind === 'gradeBadge' ? props.grade : 1;
  return (
    <span class="sign" style={{ ...look, background: signColors[grade - 1] }}>
      {grade}
    </span>
  );
}
