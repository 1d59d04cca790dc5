/*
 * Fills the collections page with a placeholder text inside a titled, transparent frame that does
 * not scroll.
 */
import { PageFrame } from '#ui_kit/page_frame.tsx';
import { PageToCome } from './page_to_come.tsx';
import { texts } from './texts.ts';

export function CollectionsPage() {
  return (
    <PageFrame title={texts.collections} transparent scrolls={false}>
      <PageToCome text={texts.collectionsToCome} />
    </PageFrame>
  );
}
