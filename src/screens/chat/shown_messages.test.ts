/*
 * Checks which rows ShownMessages lets grow in or shrink away when its source list changes. Each
 * case replaces the whole list, compares the keys in coming and going, and then drops the shrunken
 * rows, after which exactly the new list must be left.
 */
import { expect, test } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { type ChatMessage, ChatMessageStatus } from '#data/chat/chat_message.ts';
import { chatMessage, chatMessages } from '#testing/chat_messages.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { ShownMessages } from './shown_messages.ts';

const five = chatMessages(11, 15);
const [first, second, third, fourth, fifth] = five as [
  ChatMessage,
  ChatMessage,
  ChatMessage,
  ChatMessage,
  ChatMessage,
];
/**
 * A new object under the same key: the comparison by identity fails, but by key nothing has come
 * or gone.
 */
const changed = { ...third, content: '改过的' };
/**
 * The time puts it between the fourth and the fifth message, while its key stays server_11.
 */
const moved = { ...first, time: 14.5 };
/** Has reached the peer, who has replied, but its answer is late. */
const unanswered = { ...second, status: ChatMessageStatus.sending };
const keysOf = (messages: readonly ChatMessage[]) => messages.map(({ messageKey }) => messageKey);

// The columns are the list before, the list after, and the numbers of the rows that grow in and
// shrink away. From 2 messages to 100, only the last 2 can grow, since no more are looked at than
// were there before. From 200 to 400, 200 would qualify, which is over the limit, so none does.
test.each<[string, ChatMessage[], ChatMessage[], number[], number[]]>([
  ['the first messages grow in', [], chatMessages(1, 3), [1, 2, 3], []],
  ['a new message grows in', five, [...five, chatMessage(16)], [16], []],
  ['a late message grows in between', five, [first, chatMessage(11.5), ...five.slice(1)], [11.5], []],
  ['older messages appear without growing', five, [...chatMessages(1, 10), ...five], [], []],
  ['of many new messages only the last two grow in', chatMessages(1, 2), chatMessages(1, 100), [99, 100], []],
  ['a page of messages does not grow in', chatMessages(1, 200), chatMessages(1, 400), [], []],
  ['nor does a first one', [], chatMessages(1, 100), [], []],
  ['a changed message stays in its place', five, [first, second, changed, fourth, fifth], [], []],
  ['a moved message does not grow in', five, [second, third, fourth, moved, fifth], [], []],
  ['a removed message shrinks away', five, [first, second, fourth, fifth], [], [13]],
  ['several shrink away where they are', five, [third, fifth], [], [11, 12, 14]],
  ['the others stay', [first, unanswered, third, fourth], [first, unanswered, fourth], [], [13]],
])('%s', (_, before, after, coming, going) => {
  const messages = new ValueHolder<readonly ChatMessage[]>(before);
  const shown = releaseAfterTest(new ShownMessages(messages));
  // The effect runs during this assignment, so the rows can be read right after it.
  messages.value = after;
  const rows = shown.rows.value;
  expect([rows.coming, rows.going]).toEqual([
    coming.map((number) => `server_${number}`),
    going.map((number) => `server_${number}`),
  ]);
  // No case both adds and removes messages, so while rows are shrinking the list must still look
  // as it did before.
  expect(keysOf(rows.messages)).toEqual(going.length > 0 ? keysOf(before) : keysOf(after));
  shown.drop(rows.going);
  expect(shown.rows.value.messages).toEqual(after);
});

test('a message that returns under another key replaces the first one; one that is restored stays', () => {
  const messages = new ValueHolder<readonly ChatMessage[]>(five);
  const shown = releaseAfterTest(new ShownMessages(messages));
  const claimed = { ...fifth, messageKey: 'own' };
  messages.value = [...five.slice(0, 4), claimed];
  // Both rows are there for now, the old one shrinking and the new one growing. Sorting leaves
  // their order out of the test.
  expect(keysOf(shown.rows.value.messages).slice(-2).sort()).toEqual(['own', 'server_15']);
  messages.value = five;
  // This message is back in the source list by now, so the late end of its shrinking must not
  // remove it.
  shown.drop(['server_15']);
  shown.drop(['own']);
  expect(shown.rows.value.messages).toEqual(five);
});
