import type { CSSProperties } from 'preact';
import type { FanBadge as Fan } from '#data/rooms/room_detail.ts';
import { texts } from '../texts.ts';
import './badges.css';

/** The look of a member's badge from each level upwards: its colours from top to bottom. Each has its own icon. */
const vipLooks = [
  [0, '#ffc771, #ff6b13'],
  [50, '#6bf67f, #26c963'],
  [100, '#4af0bf, #16b7ad'],
  [130, '#61daf7, #2180d3'],
  [150, '#ff7897, #e93434'],
  [200, '#92a7fc, #5f56f3'],
] as const;

function vipStyle(level: number): CSSProperties {
  const at = vipLooks.findLastIndex(([from]) => level >= from);
  return { backgroundImage: `linear-gradient(${vipLooks[at]?.[1]})`, '--icon': at };
}

// Busy chats show hundreds of these badges, so each is a single element.

/** A member's level, or the word for members if the service does not tell the level. */
export const VipBadge = ({ level }: { level: number | null }) =>
  level !== null && level > 0 ? (
    <em class="vip-badge" role="img" aria-label={`${texts.vip}${level}`} style={vipStyle(level)}>
      {level}
    </em>
  ) : (
    <em class="vip-badge">{texts.vip}</em>
  );

const MAX_SHOWN_GRADE = 99;

export const GradeBadge = ({ grade }: { grade: number }) => (
  <em class="grade-badge" role="img" aria-label={`${texts.grade}${grade}`}>
    {Math.min(grade, MAX_SHOWN_GRADE)}
  </em>
);

export const CertifiedBadge = () => <em class="certified-badge" role="img" aria-label={texts.certified} />;

const MAX_TIER = 3;
const MAX_SHOWN_LEVEL = 9;

/** The badge of a room's fans. */
export const FanBadge = ({ badge: { label, tier, level } }: { badge: Fan }) => (
  <em class={`fan-badge tier-${Math.min(tier, MAX_TIER)}`} data-level={Math.min(level, MAX_SHOWN_LEVEL)}>
    {label}
  </em>
);
