/*
 * Checks how raw service data becomes chat messages, conversation entries and message bodies. One
 * incoming and one own sample message are the base; a table row replaces single wire members and
 * states the result it should lead to. The message reader is told who is signed in, and that id
 * decides which side of a message is the peer. Unusable messages come back as null, while a
 * conversation entry keeps its last server id even when it has no summary.
 */
import { expect, test, vi } from 'vitest';
import { ChatMessageStatus, isOutgoing, readChatMessageFromJson } from './chat_message.ts';
import { readConversationEntry } from './conversation.ts';
import { MessageBodyKind, parseRouteLink } from './message_body.ts';
import { repairContentText } from './repair_content_text.ts';
import { contentWire, conversationWire, messageWire as wire } from './wire.ts';

const SELF = '80000001';
const PEER = '80000002';

const incoming = {
  [wire.id]: 15,
  [wire.sender]: PEER,
  [wire.receiver]: SELF,
  [wire.kind]: 0,
  [wire.content]: '早',
  [wire.time]: 1_700_000_000,
};
const outgoing = { ...incoming, [wire.sender]: SELF, [wire.receiver]: PEER };

/**
 * The later spread wins, so a row that passes the whole of `outgoing` turns the base into an own
 * message.
 */
const read = (changes: object) => readChatMessageFromJson({ ...incoming, ...changes }, SELF);

test('reads an incoming and an own message', () => {
  const message = {
    localId: null,
    serverId: 15,
    messageKey: 'server_15',
    peerId: PEER,
    senderId: PEER,
    receiverId: SELF,
    category: 2,
    kind: 0,
    content: '早',
    time: 1_700_000_000,
    read: false,
    status: ChatMessageStatus.sent,
    statusNote: null,
    statusTime: null,
  };
  expect(read({})).toEqual(message);
  const own = readChatMessageFromJson(outgoing, SELF)!;
  // The peer is the sender of an incoming message and the receiver of an own one, so `peerId`
  // stays PEER in both. Own messages count as read from the start.
  expect(own).toEqual({ ...message, senderId: SELF, receiverId: PEER, read: true });
  expect([isOutgoing(message), isOutgoing(own)]).toEqual([false, true]);
});

test.each([
  ['an id as text', { [wire.id]: '15' }, { serverId: 15, messageKey: 'server_15' }],
  ['no kind', { [wire.kind]: null }, { kind: -1 }],
  ['another category', { [wire.category]: '7' }, { category: 7 }],
  ['no time: now', { [wire.time]: null }, { time: 1_800_000_000 }],
  ['a time in milliseconds', { [wire.time]: 1_700_000_000_900 }, { time: 1_700_000_000 }],
  ['no content', { [wire.content]: null }, { content: '' }],
  ['bytes taken for characters', { [wire.content]: 'cafÃ©' }, { content: 'café' }],
  ['no receiver', { [wire.receiver]: null }, { receiverId: null, peerId: PEER }],
])('reads a message with %s', (_, changes, expected) => {
  // The row without a time falls back to this clock: 1_800_000_000_900 ms is floored to
  // 1_800_000_000 s, and the extra 900 ms would expose a missing division or a fraction left in.
  vi.useFakeTimers({ now: 1_800_000_000_900 });
  expect(read(changes)).toMatchObject(expected);
  vi.useRealTimers();
});

test.each([
  ['no id', { [wire.id]: null }],
  ['no sender', { [wire.sender]: '' }],
  ['a control kind', { [wire.kind]: 9 }],
  ['no peer', { ...outgoing, [wire.receiver]: '' }],
  ['a time that cannot be', { [wire.time]: Number.MAX_SAFE_INTEGER }],
  ['a time before all others', { [wire.time]: -1 }],
])('rejects a message with %s', (_, changes) => {
  expect(read(changes)).toBeNull();
});

test.each([
  ['the first name', { [contentWire.receiverId]: PEER, [contentWire.toUser]: 'x' }, PEER],
  ['the second name', { [contentWire.toUser]: PEER }, PEER],
])('finds the receiver of an own gift in its content: %s', (_, content, peerId) => {
  // With the receiver empty, the peer can come only from the content. Kind 5 is a gift, so its
  // content is searched, and `receiverId` wins over `toUser`; kind 4 with the same content has no
  // peer and gives null.
  const gift = { ...outgoing, [wire.receiver]: '', [wire.content]: JSON.stringify(content) };
  expect(read({ ...gift, [wire.kind]: 5 })?.peerId).toBe(peerId);
  expect(read({ ...gift, [wire.kind]: 4 })).toBeNull();
});

// 'Ã©' is the UTF-8 byte pair C3 A9 read as two characters, so it becomes 'é'. A lone 'é' is the
// byte E9, which is not valid UTF-8, and '早' does not fit in one byte; such texts must stay
// unchanged.
test.each([
  ['é as two bytes', 'Ã©', 'é'],
  ['a single é, which is no UTF-8', 'é', 'é'],
  ['other characters beside it', 'Ã©早', 'Ã©早'],
  ['nothing of the kind', '早', '早'],
])('repairs a text: %s', (_, text, expected) => {
  expect(repairContentText(text)).toBe(expected);
});

test.each([
  ['a message', incoming, { lastServerId: 15, lastIsControl: false }],
  ['a control entry', { ...incoming, [wire.kind]: 11 }, { lastServerId: 15, lastIsControl: true }],
  ['nothing', {}, { lastServerId: null, lastIsControl: false }],
  ['one whose time cannot be', { ...incoming, [wire.time]: -1 }, { lastServerId: 15, lastIsControl: false }],
])('reads a conversation that ends with %s', (name, last, expected) => {
  const entry = readConversationEntry({
    [conversationWire.peerId]: PEER,
    [conversationWire.lastMessage]: last,
  });
  // Just the first row yields a summary: control entries, an empty last entry and an impossible
  // time all give null, yet the server id survives wherever one was sent.
  const summary = name === 'a message' ? { kind: 0, text: '早', time: 1_700_000_000 } : null;
  expect(entry).toEqual({ peerId: PEER, lastMessage: summary, readUpTo: null, ...expected });
});

/**
 * No kind has the number 2, so this yields the fallback text itself, and the rows below need not
 * repeat its wording.
 */
const unsupported = parseRouteLink(2, '任何内容').text;

// Content that decodes to no members is shown as it stands, or as the fallback text when empty. In
// the last row the empty title gives way to `name`, and `picture` is copied to `imageUrl`; the
// original keys remain.
test.each([
  ['a text as it is', 0, '{"a":1}', MessageBodyKind.text, '{"a":1}', {}],
  ['a system text as it is', 10, '公告', MessageBodyKind.system, '公告', {}],
  ['an unknown number', 2, '任何内容', MessageBodyKind.unsupported, unsupported, {}],
  ['a card that is no JSON', 1, 'abc', MessageBodyKind.picture, 'abc', {}],
  ['an empty card', 1, '', MessageBodyKind.picture, unsupported, {}],
  ['a card without a text', 7, '{"count":3}', MessageBodyKind.coins, unsupported, { count: 3 }],
  ['a number as text', 14, '{"text":12}', MessageBodyKind.activity, '12', { text: 12 }],
  [
    'second names',
    -1000,
    '{"title":"","name":"玫瑰","picture":"p"}',
    MessageBodyKind.notice,
    '玫瑰',
    { title: '玫瑰', name: '玫瑰', imageUrl: 'p', picture: 'p' },
  ],
])('shows %s', (_, kindNumber, json, kind, text, content) => {
  expect(parseRouteLink(kindNumber, json)).toEqual({ kind, text, content });
});
