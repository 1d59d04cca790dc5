/*
 * Frames the conversation list together with the notices and opens a conversation by pushing the
 * chat route. The promise of that push is returned, because the list needs to know when the page
 * has closed.
 */
import { RouteName } from '#data/route_name.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { InboxList } from './inbox_list.tsx';
import { texts } from './texts.ts';

/** The tab with notices and private conversations. */
export function InboxTab() {
  const navigation = useNavigation();
  return (
    <PageFrame title={texts.messages} scrolls={false}>
      <InboxList notices open={(peerId) => navigation.push(RouteName.chat, { peerId })} />
    </PageFrame>
  );
}
