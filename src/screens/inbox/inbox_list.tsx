/*
 * Draws the conversations as swipeable rows, with the notice entries above them when asked, and
 * hands presses, swipes and deletions to one `InboxController`. The controller holds which row is
 * revealed and which conversation is open, and the rows read both back from its signals, so a row
 * keeps no such state itself. The frame around the list reports raw pointer events to the same
 * controller. A `RowGlide` on that frame is told just before and just after the conversations
 * change, and it also finds the row under a pointer. Deleting goes through a confirmation before
 * the controller is called.
 */
import { useSignalEffect } from '@preact/signals';
import { useCallback, useEffect, useLayoutEffect, useRef } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import { AppStateStore } from '#account/chat/app_state_store.ts';
import { InboxStore } from '#account/lists/inbox_store.ts';
import { fillText } from '#core/text_table.ts';
import type { ConversationRow } from '#data/chat/conversation.ts';
import { type InboxEntry, InboxEntryKind } from '#data/chat/inbox_entry.ts';
import type { ChatId } from '#data/ids.ts';
import { RouteName } from '#data/route_name.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { failureText, useRunAction } from '#ui_kit/feedback/run_action.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder, useOptionalHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { InboxController } from './inbox_controller.ts';
import './inbox_list.css';
import { ConversationRowView, InboxEntryRow } from './inbox_rows.tsx';
import { InboxSkeleton } from './inbox_skeleton.tsx';
import { RowGlide, rowKeyAttribute } from './row_glide.ts';
import { SwipeRevealRow } from './swipe_reveal_row.tsx';
import { texts } from './texts.ts';

export interface InboxListProps {
  /** Also shows the senders of notices above the conversations, each section with a heading. */
  notices?: boolean;
  /** Opens a conversation; resolves when its page has closed. */
  open: (peerId: ChatId) => Promise<unknown>;
}

/** The signed-in person's conversations, the latest first. */
export function InboxList({ notices = false, open }: InboxListProps) {
  const layers = useLayers();
  const account = useHolder(AccountStateStore);
  const inbox = useHolder(InboxStore);
  const chats = useOptionalHolder(AppStateStore);
  // The chat store is optional and may be undefined here. It is also the one dependency, so a
  // different store calls for a different controller.
  const controller = useController(
    () =>
      new InboxController({
        account,
        inbox,
        chats,
        open,
      }),
    [chats],
  );
  // Reading the signal inside the effect makes it run again for the next notice. The text is kept
  // in a local before `noticeTold` is called, and a missing store or an empty notice ends the run
  // without a toast.
  useSignalEffect(() => {
    const notice = chats?.notice.value;
    if (!notice) return;
    layers.toast(notice);
    chats.noticeTold();
  });
  const frame = useRef<HTMLDivElement>(null);
  const glide = useGlidingRows(frame, controller);
  // Without `notices` the entries signal isn't read, so this component does not redraw when the
  // entries change.
  const entries = notices ? inbox.entries.value : [];
  const hasConversations = controller.conversations.value.length > 0;
  const unreadable = controller.unreadable.value;
  // Keeps the same function from one render to the next until the controller changes, so the list
  // isn't handed a new renderer on each redraw.
  const renderRow = useCallback(
    (conversation: ConversationRow) => <SwipedRow conversation={conversation} controller={controller} />,
    [controller],
  );
  // With no conversations, a stored failure takes precedence over the text for an empty inbox.
  // That text is also left out when there are notice entries, because the header already shows
  // something. A cancelled pointer is reported apart from a released one, since browsers cancel a
  // pointer when they take the gesture over for scrolling.
  return (
    <div
      ref={frame}
      style={{ height: '100%' }}
      onPointerDown={(event) => {
        // The glide is created in an effect after the first render, so the aimed row is undefined
        // until then.
        controller.touch(glide.current?.aimedAt(event.clientY));
        // A touch on a heading, a notice or the blank space closes the revealed row. Touches
        // inside a swipe row are left to that row's `onGrab`, because closing here would also
        // close the row whose delete button is being pressed.
        if (!(event.target as Element).closest('.swipe-row')) controller.reveal(null);
      }}
      onPointerUp={() => controller.letGo()}
      onPointerCancel={() => controller.letGo({ scrolls: true })}
      onPointerLeave={() => controller.letGo()}
    >
      <RefreshList
        list={controller}
        refreshFirst={notices || undefined} // to choose somebody, the known conversations will do
        keyOf={({ peerId }) => peerId}
        renderItem={renderRow}
        header={notices && <Headings entries={entries} hasConversations={hasConversations} />}
        loading={<InboxSkeleton />}
        empty={
          unreadable !== null ? (
            <EmptyStateView message={failureText(unreadable)} />
          ) : (
            entries.length === 0 && <EmptyStateView message={texts.noMessages} />
          )
        }
      />
    </div>
  );
}

/**
 * Brackets each change of the conversations with two calls. The subscription runs as soon as the
 * signal changes, while the old rows are still in the document, and calls `changing`. The layout
 * effect runs once the new rows are in place but before they are painted, and calls `changed`.
 * Moving either call to an ordinary effect would lose the old positions or let the rows be painted
 * in their new places first.
 */
function useGlidingRows(frame: { readonly current: HTMLElement | null }, controller: InboxController) {
  const glide = useRef<RowGlide>(undefined);
  useEffect(() => {
    if (!frame.current) return;
    const rows = new RowGlide(frame.current);
    glide.current = rows;
    // `subscribe` also calls back at once with the current value, so `changing` runs a first time
    // during this setup.
    const stop = controller.conversations.subscribe(() => rows.changing());
    // The subscription ends first, so that no later change reaches a released glide.
    return () => {
      stop();
      rows.release();
    };
  }, [controller]);
  // Layout effects run before ordinary ones, so at the first mount there is no glide yet and the
  // call is skipped. Reading the signal for the dependency also makes the component redraw with
  // each new list.
  useLayoutEffect(() => glide.current?.changed(), [controller.conversations.value]);
  return glide;
}

interface HeadingsProps {
  entries: readonly InboxEntry[];
  hasConversations: boolean;
}

/**
 * Each heading depends on its own section: with no entries and three conversations, only the
 * heading for conversations appears.
 */
function Headings({ entries, hasConversations }: HeadingsProps) {
  const openEntry = useOpenInboxEntry();
  return (
    <>
      {entries.length > 0 && <div class="inbox-heading">{texts.notices}</div>}
      {entries.map((entry) => (
        <InboxEntryRow key={entry.id} entry={entry} onPress={() => openEntry(entry)} />
      ))}
      {hasConversations && <div class="inbox-heading">{texts.conversations}</div>}
    </>
  );
}

/** Opens an entry's page. Some entries have none. */
function useOpenInboxEntry() {
  const navigation = useNavigation();
  return ({ kind, id, title, iconUrl }: InboxEntry) => {
    // Kinds other than `sender` and `help` match neither branch, so pressing such an entry does
    // nothing.
    if (kind === InboxEntryKind.sender) {
      const sender = { senderId: id, title, iconUrl };
      void navigation.push(RouteName.senderMessages, sender);
    } else if (kind === InboxEntryKind.help) void navigation.push(RouteName.help);
  };
}

interface SwipedRowProps {
  conversation: ConversationRow;
  controller: InboxController;
}

/**
 * Compares its own peer's id with the controller's two signals, which is how revealing one row
 * closes another: `revealedPeer` holds a single id. Grabbing a closed row first clears that id,
 * while grabbing the open row leaves it, so that it can be dragged shut.
 */
function SwipedRow({ conversation, controller }: SwipedRowProps) {
  const { peerId } = conversation;
  const peer = useOptionalHolder(AppStateStore)?.findPeer(peerId);
  const confirmAndDelete = useConfirmAndDelete(controller);
  // An unknown peer or a missing store gives an empty name, which `deletionOf` turns into the
  // wording without a name.
  const name = peer?.displayName ?? '';
  const open = controller.revealedPeer.value === peerId;
  return (
    <div {...{ [rowKeyAttribute]: peerId }} style={{ position: 'relative' }}>
      <SwipeRevealRow
        open={open}
        onGrab={() => open || controller.reveal(null)}
        onOpenChange={(opens) => controller.reveal(opens ? peerId : null)}
        action={texts.delete}
        actionLabel={deletionOf(name)}
        onAction={() => confirmAndDelete(peerId, name)}
      >
        <ConversationRowView
          conversation={conversation}
          peer={peer}
          open={controller.openPeer.value === peerId}
          onPress={() => void controller.openConversation(peerId)}
        />
      </SwipeRevealRow>
    </div>
  );
}

/**
 * Serves as the label of the delete action and, with a question mark added, as the question in the
 * dialog, so both name the same person.
 */
const deletionOf = (name: string) => (name ? fillText(texts.deleteNamed, { name }) : texts.deleteUnnamed);

/**
 * Returns a function that waits for the answer before doing anything. A refusal ends it with
 * nothing changed, and only an acceptance reaches the controller's deletion, which runs inside
 * `runAction`.
 */
function useConfirmAndDelete(controller: InboxController) {
  const layers = useLayers();
  const runAction = useRunAction();
  return async (peerId: ChatId, name: string) => {
    // The mark is the full-width one used in Chinese text. It is added here because the action's
    // label uses the same words without it.
    const question = `${deletionOf(name)}？`;
    const body = (
      <>
        <Text size="title" weight={500} color={colors.lightText} align="center" lineHeight={1.45}>
          {question}
        </Text>
        <Text size="body" color={colors.faintText} align="center" lineHeight={1.5} style={{ marginTop: 8 }}>
          {texts.deleteNote}
        </Text>
      </>
    );
    if (!(await confirm(layers, { message: question, body, accept: texts.delete }))) return;
    await runAction(() => controller.deleteConversation(peerId));
  };
}
