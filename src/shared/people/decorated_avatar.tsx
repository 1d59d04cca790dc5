/*
 * Draws a person's picture together with the one decoration that `findAvatarDecoration` picks from
 * the catalogue. Decorations fall into two groups: frames surround the picture and can shrink it
 * to fit a given square, while signs are small badges at its edge and leave its size alone. Frames
 * come from the catalogue's media or, for kinds without an entry, from an SVG drawn here.
 * `StillFrame` makes the same choice but draws neither picture nor sign.
 */
import { useId } from 'preact/hooks';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { CatalogueMedia } from '../catalogue/catalogue_media.tsx';
import {
  type AvatarDecoration,
  type AvatarLook,
  findAvatarDecoration,
  fitAvatarSize,
  MAX_NOBLE_RANK,
} from './avatar_decoration.ts';

import './decorated_avatar.css';
import { labelOf } from './name_of.ts';
import { UserAvatarView } from './user_avatar_view.tsx';

/** The size of frames that do not state one. */
const USUAL_FRAME = 300;

export interface DecoratedAvatarProps extends AvatarLook {
  profile: UserProfile;
  size: number;
  /** The side of a square that picture and frame must fit into. Without it the frame extends beyond `size`. */
  place?: number;
  onPress?: () => void;
}

/** A person's picture with its frame or badge. */
export function DecoratedAvatar({ profile, size, place, onPress, ...look }: DecoratedAvatarProps) {
  const catalogue = useHolder(MaterialCatalogStore).catalogue.value;
  const decoration = findAvatarDecoration(catalogue, profile, look);
  // Null without a decoration, false for a sign, true for a frame.
  const framed = decoration && isFrame(decoration);
  const side = place ?? size;
  // An infinite place never limits the picture. With a size of 100 and a 300 by 300 frame, the
  // picture stays 100 and the frame becomes 125, in a box of 100. With a place of 120, the picture
  // shrinks to 96 and the frame to 120.
  const fitted = framed
    ? fitAvatarSize(size, place ?? Infinity, frameSizeOf(decoration))
    : { picture: size, width: size, height: size };
  const content = (
    <>
      <UserAvatarView profile={profile} size={fitted.picture} masked={look.masked} framed={framed === true} />
      {framed ? (
        <Frame decoration={decoration} {...fitted} />
      ) : (
        decoration && <Sign sign={decoration} size={size} place={side} />
      )}
    </>
  );
  const name = framed ? 'decorated-avatar framed' : 'decorated-avatar';
  const style = { width: side, height: side };
  // Without an action it is a plain element, so that it is not offered as a control. The label of
  // the pressable one is given the masked flag along with the profile.
  if (!onPress) {
    return (
      <div class={name} style={style}>
        {content}
      </div>
    );
  }
  return (
    <Pressable
      class={name}
      label={labelOf({ ...profile, masked: look.masked })}
      onPress={onPress}
      style={style}
    >
      {content}
    </Pressable>
  );
}

/** Only the frame, for a picture that is drawn elsewhere. A single element without animation, for long lists. */
export function StillFrame({ profile, size, ...look }: Omit<DecoratedAvatarProps, 'place' | 'onPress'>) {
  const catalogue = useHolder(MaterialCatalogStore).catalogue.value;
  const worn = findAvatarDecoration(catalogue, profile, look);
  if (!worn || !isFrame(worn)) return null;
  const { width, height } = fitAvatarSize(size, Infinity, frameSizeOf(worn));
  // Built-in frames have no image address; their SVG does not move anyway.
  if (worn.kind !== 'frame') return <Frame decoration={worn} width={width} height={height} />;
  const { imageUrl } = worn.entry;
  // An entry with only a movie counts as drawable, but there is no still image of it to show.
  if (!imageUrl) return null;
  // Quoting the address as a JSON string keeps brackets, spaces or quotes in it from ending the
  // `url()` early.
  const background = `url(${JSON.stringify(imageUrl)}) center / 100% 100%`;
  return (
    <span class="avatar-frame">
      <span style={{ width, height, background }} />
    </span>
  );
}

type DrawnFrame = Extract<AvatarDecoration, { kind: 'nobleFrame' | 'knightFrame' | 'podiumFrame' }>;
type FrameDecoration = DrawnFrame | Extract<AvatarDecoration, { kind: 'frame' }>;
/**
 * Whatever is not listed as a frame is a sign. A new kind of frame must be added to the types
 * above and to the list in `isFrame`, which the compiler does not compare with them; otherwise it
 * ends up as a sign.
 */
type SignDecoration = Exclude<AvatarDecoration, FrameDecoration>;

const isFrame = (decoration: AvatarDecoration): decoration is FrameDecoration =>
  ['frame', 'nobleFrame', 'knightFrame', 'podiumFrame'].includes(decoration.kind);

/**
 * A size of 0 is replaced just like a missing one. Movies need this, because they count as
 * drawable without any size.
 */
function frameSizeOf(decoration: FrameDecoration): { width: number; height: number } {
  const { width, height } = decoration.kind === 'frame' ? decoration.entry : { width: null, height: null };
  return { width: width || USUAL_FRAME, height: height || USUAL_FRAME };
}

interface FrameProps {
  decoration: FrameDecoration;
  width: number;
  height: number;
}

/**
 * If the entry states both sides, the box has its proportions and the media can fill it
 * undistorted. Otherwise the box rests on an assumed side, so the media is fitted inside instead.
 * Built-in frames are square, which is why their width is enough.
 */
function Frame({ decoration, width, height }: FrameProps) {
  return (
    <div class="avatar-frame">
      {decoration.kind === 'frame' ? (
        <CatalogueMedia
          entry={decoration.entry}
          fit={decoration.entry.width && decoration.entry.height ? 'fill' : 'contain'}
          width={width}
          height={height}
        />
      ) : (
        <FrameArt {...decoration} size={width} />
      )}
    </div>
  );
}

/** The light and dark colour of bronze, silver and gold. */
const metals = [
  ['#ffdcb8', '#b06a3c'],
  ['#eef2ff', '#8f93c9'],
  ['#ffe9a8', '#e39a2e'],
] as const;
/**
 * The order matters: `metalOf` computes positions in this list from levels and places.
 */
const [bronze, silver, gold] = metals;

/**
 * Knights count upwards, from bronze at level 1 to gold at level 3. Podium places count downwards:
 * place 1 is 3 - 1 = 2, gold, and place 3 is 0, bronze. Levels beyond the list stay gold and
 * places beyond it bronze.
 */
function metalOf(frame: DrawnFrame) {
  if (frame.kind === 'knightFrame') return metals[frame.level - 1] ?? gold;
  if (frame.kind === 'podiumFrame') return metals[metals.length - frame.place] ?? bronze;
  return frame.rank === MAX_NOBLE_RANK ? gold : silver;
}

/** A crowned ring: with lanterns for noble ranks, with a shield for knights, plain on a podium. */
function FrameArt({ size, ...worn }: DrawnFrame & { size: number }) {
  // Ids in inline SVG are shared by the whole document. With a fixed one, a frame could take its
  // colours from the gradient of another avatar.
  const id = useId();
  const [light, deep] = metalOf(worn);
  // The picture takes up 240 of the 300 units, a radius of 120. The ring's inner edge is at 127 -
  // 6 = 121, just outside it.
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
      {worn.kind === 'knightFrame' && (
        <path
          d="M150 236l31 10v21c0 15-14 25-31 31-17-6-31-16-31-31v-21z"
          fill="#35306b"
          stroke={deep}
          stroke-width="7"
        />
      )}
      {worn.kind === 'nobleFrame' && (
        <g fill="#ff7d6e" stroke={deep} stroke-width="3">
          <ellipse cx="52" cy="236" rx="15" ry="13" />
          <ellipse cx="248" cy="236" rx="15" ry="13" />
        </g>
      )}
    </svg>
  );
}

/**
 * Indexed by rank - 1. Five colours are enough, because higher ranks get a frame before a badge is
 * considered.
 */
const nobleColors = ['#7b8794', '#3f9c6b', '#2f7fd1', '#8a4bd6', '#d9822b'];
const honorColors = ['#7a86b8', '#c2418f', '#d9822b'];

/** The badge at the lower right edge, at most a third as large as the picture. */
function Sign({ sign, size, place }: { sign: SignDecoration; size: number; place: number }) {
  // A picture of 100 gets a badge of 18, or 20 for members; one of 30 gets only 10.
  const side = Math.min(sign.kind === 'vipBadge' ? 20 : 18, size / 3);
  // Moves the badge from the corner of the box to that of the centred picture: a size of 100 in a
  // place of 120 gives 10.
  const edge = (place - size) / 2;
  const { background, content } = signLook(sign, side * 0.7);
  return (
    <span
      class="sign"
      style={{ right: edge, bottom: edge, width: side, height: side, fontSize: side * 0.6, background }}
    >
      {content}
    </span>
  );
}

function signLook(sign: SignDecoration, iconSize: number) {
  switch (sign.kind) {
    case 'nobleBadge':
      return { background: nobleColors[sign.rank - 1], content: sign.rank };
    case 'honorBadge':
      return {
        background: honorColors[sign.honor - 1],
        content: <Icon name="heart" size={iconSize} filled />,
      };
    // The member's badge is the only kind left here.
    default:
      return { background: '#b7791f', content: <Icon name="crown" size={iconSize} /> };
  }
}
