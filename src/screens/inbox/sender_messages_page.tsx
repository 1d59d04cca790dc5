/*
 * Connects one sender's messages to the screen: the gateway and the inbox come from the holders,
 * SenderMessages loads with them, and RefreshList draws its items as rows or shows the empty
 * state.
 */
import { InboxStore } from '#account/lists/inbox_store.ts';
import { Gateway } from '#net/gateway.ts';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { SenderMessageRow } from './message_bubbles.tsx';
import { SenderMessages } from './sender_messages.ts';
import { texts } from './texts.ts';

interface SenderMessagesPageProps {
  senderId: number;
  /**
   * When left out, the heading is the general text for notices.
   */
  title?: string;
  /** The sender's picture beside each message. */
  iconUrl: string | null;
}

/** The messages of one sender of notices. */
export function SenderMessagesPage({ senderId, title = texts.notices, iconUrl }: SenderMessagesPageProps) {
  const gateway = useHolder(Gateway);
  const inbox = useHolder(InboxStore);
  // Passed as a factory, so rendering again does not by itself construct another list.
  // SenderMessages also needs the inbox, to clear the unread count.
  const messages = useController(() => new SenderMessages(senderId, gateway, inbox));
  return (
    <PageFrame title={title} scrolls={false}>
      <RefreshList
        list={messages}
        keyOf={({ id }) => id}
        renderItem={(message) => <SenderMessageRow message={message} avatarUrl={iconUrl} />}
        empty={<EmptyStateView message={texts.noNotices} />}
      />
    </PageFrame>
  );
}
