import { ChatMessageStatus } from '#data/chat/chat_message.ts';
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

type Latest = Pick<ConversationRow, 'lastMessage' | 'lastEntry'>;

/** Whether the service's summary is the latest. In the same second, what the service does not have comes after it. */
function isEntryLatest({ lastMessage, lastEntry }: Latest): boolean {
  const later = (lastEntry?.time ?? 0) - (lastMessage?.time ?? 0);
  return lastEntry !== null && (lastMessage?.serverId === null ? later > 0 : later >= 0);
}

/** One-line preview of a conversation's latest message: the stored one, or the service's summary. */
export function conversationPreviewText(latest: Latest): string {
  const { lastMessage, lastEntry } = latest;
  if (lastEntry && isEntryLatest(latest)) return messagePreviewText(lastEntry.kind, lastEntry.text);
  if (!lastMessage || lastMessage.kind === MessageBodyKind.notice.code) return '';
  return messagePreviewText(lastMessage.kind, lastMessage.content);
}

/** Whether the latest message is the person's own and has not arrived. */
export function isLatestUndelivered(latest: Latest): boolean {
  const status = isEntryLatest(latest) ? undefined : latest.lastMessage?.status;
  return status === ChatMessageStatus.failed || status === ChatMessageStatus.blocked;
}

/** One-line preview of a message. */
export function messagePreviewText(kind: number, content: string): string {
  if (kind === MessageBodyKind.text.code) return content.replace(/\s+/g, ' ');
  return messageKindTexts.get(kind) ?? texts.newMessage;
}
