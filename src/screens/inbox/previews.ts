import type { ConversationRow } from '#data/chat/conversation.ts';
import { type InboxEntry, InboxEntryKind } from '#data/chat/inbox_entry.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { addressInText } from '#data/web_address.ts';
import { texts } from './texts.ts';

/** Preview texts for the kinds of latest message that have no text of their own. */
const entryKindTexts = new Map([
  [0, ''],
  [1, texts.picture],
  [2, texts.nameCard],
  [3, ''],
  [4, ''],
  [5, texts.linkCard],
  [6, texts.picture],
  [7, texts.video],
]);

/** One-line preview of the latest message of a sender of notices. */
export function inboxEntryPreviewText({ kind, preview }: Pick<InboxEntry, 'kind' | 'preview'>): string {
  if (!preview) return '';
  const { text } = preview;
  if (!text) return entryKindTexts.get(preview.kind) ?? texts.newMessage;
  return kind === InboxEntryKind.sender ? text.replace(addressInText, '').trim() : text;
}

const messageKindTexts = new Map([
  [1, texts.picture],
  [3, texts.callInvitation],
  [4, texts.video],
  [5, texts.gift],
]);

/** One-line preview of a conversation's latest message: the stored one, or the service's summary. */
export function conversationPreviewText({
  lastMessage,
  lastEntry,
}: Pick<ConversationRow, 'lastMessage' | 'lastEntry'>): string {
  const entryTime = lastEntry?.time ?? 0;
  if (lastMessage?.kind === MessageBodyKind.notice.code && (!lastEntry || lastMessage.time >= entryTime)) {
    return '';
  }
  if (lastEntry && (!lastMessage || entryTime >= lastMessage.time)) {
    return messagePreviewText(lastEntry.kind, lastEntry.text);
  }
  return lastMessage ? messagePreviewText(lastMessage.kind, lastMessage.content) : '';
}

/** One-line preview of a message. */
export function messagePreviewText(kind: number, content: string): string {
  if (kind === MessageBodyKind.text.code) return content.replace(/\s+/g, ' ');
  return messageKindTexts.get(kind) ?? texts.newMessage;
}
