import { enumeration, type MemberOf } from '#core/enumeration.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import { changesCameraPicture } from '#data/media_ref.ts';
import { texts } from '../texts.ts';

/** The tab of owned items. */
export const OWNED_TAB = 5;
/** The tab of gifts for contests and challenges. */
export const CONTEST_TAB = 11;

const tabsOutsidePanel = new Set([0, 8, 9, CONTEST_TAB, 13, 17]);

/** Whether the gift panel shows this tab. */
export function isPanelTab(code: number): boolean {
  return !tabsOutsidePanel.has(code);
}

/** Whether a gift can be given from here. Effects for the host's camera cannot. */
export function hasUsableStatus({ effect }: Pick<ContentItem, 'effect'>): boolean {
  return !effect || !changesCameraPicture(effect);
}

/** The group of people who may give a restricted gift. */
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
