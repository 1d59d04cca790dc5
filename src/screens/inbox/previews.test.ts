import { expect, test } from 'vitest';
import type { ChatMessage } from '#data/chat/chat_message.ts';
import type { MessageSummary } from '#data/chat/conversation.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { InboxEntryKind, type InboxEntryPreview } from '#data/inbox_entry.ts';
import { conversationPreviewText, inboxEntryPreviewText } from './previews.ts';

const { text, picture, call, notice } = MessageBodyKind;
const stored = (time: number, content: string, kind: MessageBodyKind = text) =>
  ({ kind: kind.code, content, time }) as ChatMessage;
const told = (time: number | null, content: string, kind: MessageBodyKind = text): MessageSummary => ({
  kind: kind.code,
  text: content,
  time,
});

test.each([
  ['what is stored', stored(5, '晚安'), null, '晚安'],
  ['what the service told, before the message came', null, told(5, '早'), '早'],
  ['the newer one', stored(5, '晚安'), told(6, '早'), '早'],
  ['the newer one, when that is stored', stored(6, '晚安'), told(5, '早'), '晚安'],
  ['of two as old what the service told', stored(5, '晚安'), told(5, '早'), '早'],
  ['something told at no time comes last', stored(5, '晚安'), told(null, '早'), '晚安'],
  ['a text in one line', stored(5, '第一行\n\n第二行'), null, '第一行 第二行'],
  ['what is no text by its kind', stored(5, '{}', picture), null, '[图片]'],
  ['an invitation to a call', null, told(5, '{}', call), '[通话邀请]'],
  ['nothing for a line that only this device knows', stored(5, '{}', notice), null, ''],
  ['nothing for it, when it is as new', stored(5, '{}', notice), told(5, '早'), ''],
  ['what came after it', stored(5, '{}', notice), told(6, '早'), '早'],
  ['nothing when there is nothing', null, null, ''],
])('of a conversation it shows %s', (_, lastMessage, lastEntry, expected) => {
  expect(conversationPreviewText({ lastMessage, lastEntry })).toBe(expected);
});

const { sender, announcement } = InboxEntryKind;
const of = (kind: number, said = ''): InboxEntryPreview => ({ kind, text: said, profile: null });

test.each([
  ['its text without the address in it', sender, of(0, '路线 https://a.example/map '), '路线'],
  ['the text of another entry as it is', announcement, of(0, 'https://a.example '), 'https://a.example '],
  ['what it is, when it has no text', sender, of(7), '[视频]'],
  ['something for a kind that nobody knows', sender, of(42), '[新消息]'],
  ['nothing for an empty text', sender, of(3), ''],
  ['nothing before the first message', sender, null, ''],
])('of a sender of notices it shows %s', (_, kind, preview, expected) => {
  expect(inboxEntryPreviewText({ kind, preview })).toBe(expected);
});
