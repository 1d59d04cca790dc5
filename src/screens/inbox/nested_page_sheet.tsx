import type { ChatId } from '#data/ids.ts';
import { ChatPage } from '#screens/chat/chat_page.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { useLayers, useNestedLayers } from '#ui_kit/layers/use_layers.ts';
import { InboxList } from './inbox_list.tsx';
import { texts } from './texts.ts';

/**
 * The person's conversations in a tall sheet with its own page stack, so that the page below stays open.
 * With a peer (a chat id), that conversation is open and Back leads to the list.
 */
export function NestedPageSheet({ peerId }: { peerId?: ChatId | null }) {
  const layers = useNestedLayers((pages) => {
    if (peerId) void pages.push(() => <ChatPage peerId={peerId} extras={false} />);
  });
  return (
    <LayerHost layers={layers}>
      <ConversationChoicePage />
    </LayerHost>
  );
}

function ConversationChoicePage() {
  const layers = useLayers();
  return (
    <PageFrame title={texts.chooseConversation} scrolls={false}>
      <InboxList open={(peerId) => layers.push(() => <ChatPage peerId={peerId} extras={false} />)} />
    </PageFrame>
  );
}
