/*
 * Shows one private conversation and passes on what the person does there: writing, sending
 * pictures, resending, opening gifts and loading older messages. `Conversation` holds the draft,
 * the panel and the refs, while `Messages` draws the history through a memoised row renderer. The
 * `list` ref is created above the list and handed down to it, so that sending or tapping the input
 * can scroll the messages. Sending runs as separate actions without an overlay, which leaves the
 * page usable meanwhile.
 */
import { useSignalEffect } from '@preact/signals';
import { useCallback, useMemo, useRef } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import { AppStateStore } from '#account/chat/app_state_store.ts';
import type { ConversationHolder } from '#account/chat/conversation_holder.ts';
import type { ChatPicture } from '#account/chat/unsent_pictures.ts';
import type { ChatMessage } from '#data/chat/chat_message.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import type { ChatId } from '#data/ids.ts';
import { pickPhoto } from '#media/picking/pick_media.ts';
import { videoThumbnails } from '#media/video/video_thumbnail.ts';
import { Platform } from '#platform/platform.ts';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { failureText, useRunAction } from '#ui_kit/feedback/run_action.ts';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder, useOptionalHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { ChatMessageContent } from './chat_message_content.tsx';
import { ChatMessageRow, ChatNoticeRow } from './chat_message_row.tsx';
import './chat_page.css';
import { prepareChatPicture } from './chat_picture.ts';
import { ComposerPanelEntry, ConversationInputBar } from './conversation_input_bar.tsx';
import { ConversationMessageList } from './conversation_message_list.tsx';
import { Draft } from './draft.ts';
import { ExtraPanel } from './extra_panel.ts';
import type { MessageScroll } from './message_scroll.ts';
import { NewMessageNotice } from './new_message_notice.tsx';
import { texts } from './texts.ts';
import { usePeerGifts } from './use_peer_gifts.tsx';

type ListHandle = Pick<MessageScroll, 'scrollToNewest'>;

interface ChatPageProps {
  /** The chat id of the other person. */
  peerId: ChatId;
  /** Whether pictures, gifts and other extras can be sent, not only texts. */
  extras?: boolean;
}

/** The page of one private conversation. */
export function ChatPage({ peerId, extras = true }: ChatPageProps) {
  const store = useOptionalHolder(AppStateStore); // missing once the person has signed out
  // The check has a component of its own because hooks must not follow a conditional return.
  // Everything in `Conversation` can therefore count on a store.
  return store ? <Conversation store={store} peerId={peerId} extras={extras} /> : null;
}

function Conversation({ store, peerId, extras }: Required<ChatPageProps> & { store: AppStateStore }) {
  const conversation = useController(() => store.openConversation(peerId));
  // One draft for each store and peer: a new render must not replace the object that holds the
  // text of the field.
  const draft = useMemo(() => new Draft(store.draftOf(peerId)), [store, peerId]);
  const panel = useController(() => new ExtraPanel());
  const input = useRef<HTMLElement>(null);
  // Stays null while the history is loading, since `Messages` draws no list then. That is why its
  // uses have `?.`.
  const list = useRef<ListHandle>(null);
  const { gallery } = useHolder(Platform);
  const gifts = usePeerGifts(conversation);
  const run = useRunAction();
  const layer = useLayer();
  // Reading `covered` subscribes the effect, so `show()` runs at first and again when the layer is
  // uncovered. If it returns a function, the effect calls that one as cleanup when the layer is
  // covered or the page goes away.
  useSignalEffect(() => (layer.covered.value ? undefined : conversation.show()));

  // May find nobody. The title then falls back to `peerId`, and an empty display name is skipped
  // as well.
  const peer = store.findPeer(peerId);
  const send = () => {
    list.current?.scrollToNewest();
    // Each message is its own action, so that sending one does not block the next.
    void run(() => draft.send(conversation), undefined, { overlay: false, key: {} });
  };
  // Works in two actions: the outer one prepares the photo and then starts the inner one, which
  // sends it. The outer one does not wait for the sending, so it ends as soon as that has begun.
  // Only the inner one turns the overlay off. The `send` in here hides the one above, which sends
  // the draft.
  const sendPicture = (photo: File) => {
    panel.close();
    list.current?.scrollToNewest();
    const send = (picture: ChatPicture) =>
      void run(() => conversation.sendPicture(picture), undefined, { overlay: false, key: {} });
    // Drawing a very large picture takes a second or two, before there is a message to show. The picture is also sent
    // if the person leaves the page meanwhile.
    void run(async () => send(await prepareChatPicture(photo)), undefined, { key: {} });
  };
  // The photo is handled after the picking action has given its result. If none was chosen,
  // nothing is sent and the panel is left as it is.
  const choosePicture = () =>
    void run(
      () => pickPhoto(gallery),
      (photo) => photo && sendPicture(photo),
      { overlay: false, key: {} },
    );
  // The panel entry calls this without an id, a tapped notice with the id of its gift.
  const openGift = (giftId?: number) => {
    panel.close();
    gifts.openGiftPanel(giftId);
  };
  // Bound to clicks and touch moves over the messages, so dragging through them also frees the
  // space that the keyboard or the panel takes.
  const leaveInput = () => {
    input.current?.blur();
    panel.close();
  };
  return (
    <PageFrame
      title={peer?.displayName || peer?.id || peerId}
      background="#121214"
      scrolls={false}
      overKeyboard={panel.open}
      footer={
        <ConversationInputBar
          text={draft.text}
          access={conversation.access}
          inputRef={input}
          onSend={send}
          onInputTapped={() => list.current?.scrollToNewest()}
          onAskAgain={() => void conversation.refresh()}
          onRequestAccess={() => void gifts.openPeerGiftPanel()}
          panel={panel}
          entries={
            extras && (
              <>
                <ComposerPanelEntry icon="picture" label={texts.sendPicture} onPress={choosePicture} />
                <ComposerPanelEntry icon="gift" label={texts.gifts} onPress={() => openGift()} />
              </>
            )
          }
        />
      }
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: only puts the keyboard away */}
      <div class="chat-page" onClick={leaveInput} onTouchMove={leaveInput}>
        <Messages conversation={conversation} store={store} list={list} onOpenGift={openGift} />
        <NewMessageNotice history={conversation.history} />
      </div>
    </PageFrame>
  );
}

interface MessagesProps {
  conversation: ConversationHolder;
  store: AppStateStore;
  /**
   * Goes to the list as its `handle`, and is read in `Conversation` to scroll.
   */
  list: { current: ListHandle | null };
  onOpenGift: (giftId: number) => void;
}

function Messages({ conversation, store, list, onOpenGift }: MessagesProps) {
  const { loading, messages, error } = conversation.history.value;
  const renderRow = useRenderRow(conversation, store, onOpenGift);
  // Keeps its identity for as long as the conversation is the same, so the list does not get a new
  // function with each render.
  const loadOlder = useCallback(() => void conversation.loadOlderMessages(), [conversation]);
  // Has to stay below the hooks, which must run in the same order on every render.
  if (loading) return null;
  // An error appears above the list, not in place of it, so messages that are already there stay
  // visible. The hint for a first message needs an empty history without an error, because after a
  // failure an empty list proves nothing.
  return (
    <>
      {error != null && <div class="chat-error">{failureText(error)}</div>}
      {messages.length === 0 && error == null && <FirstMessage conversation={conversation} store={store} />}
      <ConversationMessageList
        history={conversation.history}
        renderRow={renderRow}
        loadOlder={loadOlder}
        handle={list}
      />
    </>
  );
}

/** Shown when the two have never written to each other, but not while messages are still loading. */
function FirstMessage({ conversation, store }: Pick<MessagesProps, 'conversation' | 'store'>) {
  const refused = conversation.access.value.availability === 'refused';
  // An entry in the conversation list counts as a sign of earlier messages, even when the history
  // here is empty.
  const inList = store.conversations.value.some(({ peerId }) => peerId === conversation.peerId);
  return refused || inList ? null : <div class="first-message">{texts.firstMessage}</div>;
}

/** Returns the same function until one of the two profiles changes, or a new day begins. */
function useRenderRow(
  conversation: ConversationHolder,
  store: AppStateStore,
  onOpenGift: MessagesProps['onOpenGift'],
) {
  const peer = store.findPeer(conversation.peerId);
  const self = useHolder(AccountStateStore).accountRecord.value;
  const openProfile = useOpenProfile();
  const run = useRunAction();
  // One cache for as long as the component is mounted, shared by the rows, so scrolling or a new
  // renderer does not start it afresh.
  const thumbnails = useMemo(videoThumbnails, []);
  // Strings compare by value, so a new profile object with the same avatar address does not
  // rebuild the renderer. A missing profile and a missing avatar both become null.
  const [peerUrl, selfUrl] = [peer?.avatarUrl ?? null, self?.avatarUrl ?? null];
  return useMemo(() => {
    const openPeer = () => {
      // Looked up at the moment of the tap, because the memoised function may be older than the
      // latest profile. If the peer is unknown, the tap does nothing.
      const known = store.findPeer(conversation.peerId);
      if (known) openProfile(known);
    };
    const avatar = (avatarUrl: string | null, onPress?: () => void) => (
      <UserAvatarView profile={{ avatarUrl, displayName: texts.openPeer }} size={36} onPress={onPress} />
    );
    const resend = (message: ChatMessage) => {
      // The key belongs to the message, where the sends above use a fresh object. Repeated taps on
      // one message thus share an action, while other messages can be sent again alongside.
      const options = { overlay: false, key: message.messageKey };
      void run(() => conversation.resendFailedMessage(message), undefined, options);
    };
    // `message.kind` holds the raw code, so a notice is recognised before its content is parsed,
    // and no bubble or avatar is made for it.
    return (message: ChatMessage) =>
      message.kind === MessageBodyKind.notice.code ? (
        <ChatNoticeRow message={message} onOpenGift={onOpenGift} />
      ) : (
        <ChatMessageRow
          message={message}
          bubble={<ChatMessageContent message={message} thumbnails={thumbnails} />}
          peerAvatar={avatar(peerUrl, openPeer)}
          ownAvatar={avatar(selfUrl)}
          onResend={() => resend(message)}
        />
      );
  }, [conversation, peerUrl, selfUrl]);
}
