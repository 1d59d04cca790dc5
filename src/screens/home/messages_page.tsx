/*
 * Fills a titled frame that does not scroll with the placeholder for messages.
 */
import { PageFrame } from '#ui_kit/page_frame.tsx';
import { PageToCome } from './page_to_come.tsx';
import { texts } from './texts.ts';

export function MessagesPage() {
  return (
    <PageFrame title={texts.messages} transparent scrolls={false}>
      <PageToCome text={texts.messages} />
    </PageFrame>
  );
}
