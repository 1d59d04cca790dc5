/*
 * Draws the small labels on a gift: a mark if `marked` is set and, independently of it, at most
 * one coloured tag. Tab, level and text decide the tag, and its two colours are the ends of a
 * gradient.
 */
import type { ContentItem } from '#data/gifts/content_item.ts';
import { GiftTier } from './gift_rules.ts';
import './gift_tag.css';
import { texts } from '../texts.ts';

type Tagged = Pick<ContentItem, 'tab' | 'tagLevel' | 'tagText' | 'marked'>;
type Tag = readonly [label: string, from: string, to: string];

const LEVEL_GIFTS = 8;

const tagsOfTabs: Record<number, Tag> = {
  6: [texts.activityTag, '#f76c39', '#fe547d'],
  9: [texts.fanTag, '#ff54ac', '#f87e3e'],
  12: [texts.guardTag, '#b687f3', '#df81c1'],
  15: [texts.limitedTag, '#fd60a7', '#c779fd'],
};

/**
 * Levels 1 and 2 have no entry, so such gifts get no tag.
 */
const tagsOfLevels: Record<number, Tag> = {
  3: [GiftTier.third.label, '#e3814d', '#e3814d'],
  4: [GiftTier.fourth.label, '#36cef7', '#18b9c3'],
  5: [GiftTier.fifth.label, '#3aa1f7', '#3aa1f7'],
  6: [GiftTier.sixth.label, '#f74c94', '#f24ae5'],
  7: [GiftTier.seventh.label, '#b654f8', '#7e2fd6'],
};

function tagOf({ tab, tagLevel, tagText }: Tagged): Tag | undefined {
  // In this tab the level alone decides: `tagText` is not used, and a null level looks up 0, which
  // has no entry.
  if (tab === LEVEL_GIFTS) return tagsOfLevels[tagLevel ?? 0];
  return tagsOfTabs[tab] ?? (tagText ? [tagText, '#ff74d7', '#ff5db1'] : undefined);
}

/** A short label on a special gift. */
export function UserTagBadgeRow({ gift }: { gift: Tagged }) {
  const tag = tagOf(gift);
  return (
    <span class="gift-tags">
      {gift.marked && <span class="gift-mark">{texts.marked}</span>}
      {tag && (
        <span class="gift-tag" style={{ background: `linear-gradient(90deg, ${tag[1]}, ${tag[2]})` }}>
          {tag[0]}
        </span>
      )}
    </span>
  );
}
