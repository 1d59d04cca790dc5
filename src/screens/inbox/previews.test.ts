/*
 * Checks the one-line previews of conversations and notice entries, and the mark for an
 * undelivered latest message. A conversation has two sources, the stored message and the service's
 * summary, and most cases turn on which of them is newer. Times are small whole numbers, where
 * only their order matters.
 */
import { expect, test } from 'vitest';
import { type ChatMessage, ChatMessageStatus } from '#data/chat/chat_message.ts';
import type { MessageSummary } from '#data/chat/conversation.ts';
import { InboxEntryKind, type InboxEntryPreview } from '#data/chat/inbox_entry.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { conversationPreviewText, inboxEntryPreviewText, isLatestUndelivered } from './previews.ts';

const { text, picture, call, notice } = MessageBodyKind;
/**
 * Only the fields these tests need are filled in, hence the cast. A local notice gets no server
 * id, unlike the other kinds.
 */
const stored = (time: number, content: string, kind: MessageBodyKind = text) =>
  ({ serverId: kind === notice ? null : 7, kind: kind.code, content, time }) as ChatMessage;
const summary = (time: number | null, content: string, kind: MessageBodyKind = text): MessageSummary => ({
  kind: kind.code,
  text: content,
  time,
});

// The later time wins, and at equal times the summary does: 5 against 5 shows '早'. A local notice
// is the exception, since at 5 against 5 it keeps its place and the preview stays empty, until a
// summary at 6 replaces it. A summary without a time loses to a stored message.
test.each([
  ['the stored message', stored(5, '晚安'), null, '晚安'],
  ['the summary, before the message is stored', null, summary(5, '早'), '早'],
  ['a newer summary', stored(5, '晚安'), summary(6, '早'), '早'],
  ['a newer stored message', stored(6, '晚安'), summary(5, '早'), '晚安'],
  ['the summary, when both have the same time', stored(5, '晚安'), summary(5, '早'), '早'],
  ['the stored message, when the summary has no time', stored(5, '晚安'), summary(null, '早'), '晚安'],
  ['a text in one line', stored(5, '第一行\n\n第二行'), null, '第一行 第二行'],
  ['the kind of a message that is no text', stored(5, '{}', picture), null, '[图片]'],
  ['an invitation to a call', null, summary(5, '{}', call), '[通话邀请]'],
  ['nothing for a local notice', stored(5, '{}', notice), null, ''],
  ['nothing for a local notice as new as the summary', stored(5, '{}', notice), summary(5, '早'), ''],
  ['a summary newer than a local notice', stored(5, '{}', notice), summary(6, '早'), '早'],
  ['nothing without a message', null, null, ''],
])('the preview of a conversation shows %s', (_, lastMessage, lastEntry, expected) => {
  expect(conversationPreviewText({ lastMessage, lastEntry })).toBe(expected);
});

const { sending, sent, failed, blocked } = ChatMessageStatus;

// The stored message has time 5 in each case. A failure still counts as the latest against a
// summary at 4 or 5, but a summary at 6 takes over and the mark goes away.
test.each([
  ['failed', failed, null, true],
  ['was blocked', blocked, summary(4, '早'), true],
  ['is being sent', sending, null, false],
  ['was sent', sent, null, false],
  ['failed in the same second as the one before', failed, summary(5, '早'), true],
  ['failed before a newer one came', failed, summary(6, '早'), false],
])('a conversation whose latest message %s', (_, status, lastEntry, expected) => {
  // Only a sent message has a server id here, which replaces the 7 that `stored` gives to a text.
  const lastMessage = { ...stored(5, '晚安'), status, serverId: status === sent ? 7 : null };
  expect(isLatestUndelivered({ lastMessage, lastEntry })).toBe(expected);
});

const { sender, announcement } = InboxEntryKind;
const of = (kind: number, said = ''): InboxEntryPreview => ({ kind, text: said, profile: null });

// Only a sender's text loses its address and the spaces around it; an announcement keeps both,
// down to the trailing space. An empty text gives a label for kinds 7 and 42 but nothing for kind
// 3, and a null preview gives an empty line.
test.each([
  ['its text without the address in it', sender, of(0, '路线 https://a.example/map '), '路线'],
  ['the text of another entry as it is', announcement, of(0, 'https://a.example '), 'https://a.example '],
  ['the kind of a message without text', sender, of(7), '[视频]'],
  ['a general text for an unknown kind', sender, of(42), '[消息]'],
  ['nothing for an empty text', sender, of(3), ''],
  ['nothing before the first message', sender, null, ''],
])('the preview of a sender of notices shows %s', (_, kind, preview, expected) => {
  expect(inboxEntryPreviewText({ kind, preview })).toBe(expected);
});
