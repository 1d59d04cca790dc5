import { useSignalEffect } from '@preact/signals';
import { useCallback, useMemo, useRef } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import { AppStateStore } from '#account/chat/app_state_store.ts';
import type { ConversationHolder } from '#account/chat/conversation_holder.ts';
import type { ChatMessage } from '#data/chat/chat_message.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { videoThumbnails } from '#media/video/video_thumbnail.ts';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { PageFrame } from '#ui_kit/page_frame.tsx';
import { UserAvatarView } from '#ui_kit/people/user_avatar_view.tsx';
import { failureText, useRunAction } from '#ui_kit/run_action.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder, useOptionalHolder } from '#ui_kit/use_holder.tsx';
import { ChatMessageContent } from './chat_message_content.tsx';
import { ChatMessageRow, ChatNoticeRow } from './chat_message_row.tsx';
import './chat_page.css';
import { Composer } from './composer.ts';
import { ConversationInputBar } from './conversation_input_bar.tsx';
import { ConversationMessageList } from './conversation_message_list.tsx';
import { ExtraPanel } from './extra_panel.ts';
import type { MessageScroll } from './message_scroll.ts';
import { texts } from './texts.ts';

type ListHandle = Pick<MessageScroll, 'scrollToNewest'>;

/** One private conversation. */
export function ChatPage({ peerId }: { peerId: string }) {
  const store = useOptionalHolder(AppStateStore); // there is none once the person has signed out
  return store ? <Conversation store={store} peerId={peerId} /> : null;
}

function Conversation({ store, peerId }: { store: AppStateStore; peerId: string }) {
  const conversation = useController(() => store.openConversation(peerId));
  const composer = useController(() => new Composer(conversation));
  const panel = useController(() => new ExtraPanel());
  const input = useRef<HTMLElement>(null);
  const list = useRef<ListHandle>(null);
  const run = useRunAction();
  const layer = useLayer();
  useSignalEffect(() => (layer.covered.value ? undefined : conversation.show()));

  const peer = store.findPeer(peerId);
  const send = () => {
    list.current?.scrollToNewest();
    // Each message is an action of its own: the next one does not wait for it.
    void run(() => composer.send(), undefined, { overlay: false, key: {} });
  };
  const leaveInput = () => {
    input.current?.blur();
    panel.close();
  };
  return (
    <PageFrame
      title={peer?.displayName || peer?.id || peerId}
      background="#121214"
      scrolls={false}
      footer={
        <ConversationInputBar
          text={composer.text}
          access={conversation.access}
          inputRef={input}
          onSend={send}
          onInputTapped={() => list.current?.scrollToNewest()}
          onAskAgain={() => void conversation.refresh()}
          panel={panel}
        />
      }
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: only puts the keyboard away */}
      <div class="chat-page" onClick={leaveInput} onTouchMove={leaveInput}>
        <Messages conversation={conversation} store={store} list={list} />
      </div>
    </PageFrame>
  );
}

interface MessagesProps {
  conversation: ConversationHolder;
  store: AppStateStore;
  list: { current: ListHandle | null };
}

function Messages({ conversation, store, list }: MessagesProps) {
  const { loading, messages, error } = conversation.history.value;
  const renderRow = useRenderRow(conversation, store);
  const loadOlder = useCallback(() => void conversation.loadOlderMessages(), [conversation]);
  if (loading) return null;
  return (
    <>
      {error != null && <div class="chat-error">{failureText(error)}</div>}
      {messages.length === 0 && error == null && <div class="first-message">{texts.firstMessage}</div>}
      <ConversationMessageList
        history={conversation.history}
        renderRow={renderRow}
        loadOlder={loadOlder}
        handle={list}
      />
    </>
  );
}

/** The same function until one of the two people looks different. */
function useRenderRow(conversation: ConversationHolder, store: AppStateStore) {
  const peer = store.findPeer(conversation.peerId);
  const self = useHolder(AccountStateStore).accountRecord.value;
  const run = useRunAction();
  const thumbnails = useMemo(videoThumbnails, []);
  const [peerUrl, selfUrl] = [peer?.avatarUrl ?? null, self?.avatarUrl ?? null];
  return useMemo(() => {
    const avatar = (avatarUrl: string | null) => (
      <UserAvatarView profile={{ avatarUrl, displayName: null }} size={36} />
    );
    const resend = (message: ChatMessage) => {
      const options = { overlay: false, key: message.messageKey };
      void run(() => conversation.resendFailedMessage(message), undefined, options);
    };
    return (message: ChatMessage) =>
      message.kind === MessageBodyKind.notice.code ? (
        <ChatNoticeRow message={message} />
      ) : (
        <ChatMessageRow
          message={message}
          bubble={<ChatMessageContent message={message} thumbnails={thumbnails} />}
          peerAvatar={avatar(peerUrl)}
          ownAvatar={avatar(selfUrl)}
          onResend={() => resend(message)}
        />
      );
  }, [conversation, peerUrl, selfUrl]);
}
