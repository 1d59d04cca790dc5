import { enumeration, type MemberOf } from '#core/enumeration.ts';
import type { ContentItem } from '#data/content_item.ts';
import { changesCameraPicture } from '#data/media_ref.ts';
import { texts } from './texts.ts';

/** The panel's page of what the person owns. */
export const OWNED_TAB = 5;
/** Gifts that are given only while two hosts share the room's picture. */
export const CALL_TAB = 11;

const tabsElsewhere = new Set([0, 8, 9, CALL_TAB, 13, 17]);

/** Whether the gift panel has a page for the tab's gifts. */
export function isPanelTab(code: number): boolean {
  return !tabsElsewhere.has(code);
}

/** What changes the host's camera picture is nothing to be sent from here. */
export function hasUsableStatus({ effect }: Pick<ContentItem, 'effect'>): boolean {
  return !effect || !changesCameraPicture(effect);
}

/** For whom a gift is meant that not everybody may give. */
export const GiftTier = enumeration('GiftTier', {
  first: { code: 1, label: texts.firstTier },
  second: { code: 2, label: texts.secondTier },
  third: { code: 3, label: texts.thirdTier },
  fourth: { code: 4, label: texts.fourthTier },
  fifth: { code: 5, label: texts.fifthTier },
  sixth: { code: 6, label: texts.sixthTier },
  seventh: { code: 7, label: texts.seventhTier },
  special: { code: 99, label: texts.specialTier },
});
export type GiftTier = MemberOf<typeof GiftTier>;

export function tierOf({ tagLevel }: Pick<ContentItem, 'tagLevel'>): GiftTier | null {
  return tagLevel === null || tagLevel < 1 ? null : GiftTier.withCode(tagLevel, GiftTier.special);
}
