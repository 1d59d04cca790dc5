/*
 * Calls the methods of a chat database by name, with arguments prepared for one conversation at a
 * time, and ranks them by their median time. `inputsAbout` takes the arguments from the store
 * itself, so the conversations must already hold messages. The calls run one after the other on
 * the same store, and each sees what the earlier ones changed.
 */
import type { ChatDatabase } from '#data/chat/chat_database.ts';
import { ChatMessageStatus, composeChatMessage } from '#data/chat/chat_message.ts';
import type { ConversationEntry } from '#data/chat/conversation.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import type { ChatId } from '#data/ids.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { median } from './limits.ts';

const ROUNDS = 9;

/** The longer a chat, the longer it takes to delete. */
type Untimed = 'deleteConversation' | 'deleteAll' | 'release';
/**
 * A public method that is neither listed in `Untimed` nor given arguments in `inputsAbout` is a
 * type error, so a new one cannot be forgotten.
 */
type Timed = Exclude<keyof ChatDatabase, Untimed>;
/** What the application calls each function with. */
type Inputs = { readonly [Name in Timed]: Parameters<ChatDatabase[Name]> };

/**
 * Times every call that reads or changes the chats, each about several conversations. Returns the name and the
 * milliseconds of the slowest. The median counts, because other programs disturb some calls.
 */
export async function slowestCall(chats: ChatDatabase, entries: readonly ConversationEntry[]) {
  const times = new Map<string, number[]>();
  for (const { peerId } of entries.slice(0, ROUNDS)) {
    // The arguments are ready before the loop starts, so loading the page and storing the draft
    // are not timed.
    for (const [name, input] of Object.entries(await inputsAbout(chats, peerId, entries))) {
      const since = performance.now();
      // The name and its arguments lose their connection in `Object.entries`, so a typed call is
      // impossible here. `chats` is passed as `this`.
      await Reflect.apply(chats[name as Timed], chats, input);
      times.set(name, [...(times.get(name) ?? []), performance.now() - since]);
    }
  }
  const calls = [...times]
    .map(([name, all]) => ({ name, value: median(all) }))
    .sort((one, other) => other.value - one.value);
  console.log(calls.map(({ name, value }) => `${name} ${value.toFixed(1)} ms`).join(', '));
  return calls[0]!;
}

async function inputsAbout(
  chats: ChatDatabase,
  peerId: ChatId,
  entries: readonly ConversationEntry[],
): Promise<Inputs> {
  const { messages } = await chats.loadMessagePage(peerId);
  const newest = messages.at(-1)!;
  const peers = entries.map((entry) => entry.peerId);
  const peer = newUserProfile({ id: '1', displayName: '新朋友' });
  const kind = MessageBodyKind.text;
  // Message times are in seconds, but `composeChatMessage` takes milliseconds.
  const draft = composeChatMessage({ senderId: 'me', peerId, kind, content: '早', time: newest.time * 1000 });
  const [unsent] = await chats.storeChatMessages([draft]);
  // Calls run in the order of these keys. `deleteUnsentMessage` stays last, because other calls
  // need the same unsent message.
  return {
    loadConversationRows: [],
    saveConversationEntries: [entries],
    loadReadPositions: [peers],
    savePeers: [new Map(peers.map((one) => [one, peer]))],
    readConversationCursors: [],
    readConversationCursor: [peerId],
    loadMessagePage: [peerId, { time: newest.time, localId: newest.localId! }],
    storeChatMessages: [messages, { peerId, after: null, upTo: newest.serverId! }],
    markConversationRead: [peerId],
    markMessagesRemoved: [peerId, [newest.serverId!]],
    lowerConversationCursor: [peerId, newest.serverId! - 1],
    updateMessageContent: [unsent!],
    updateMessageDelivery: [unsent!, { ...unsent!, status: ChatMessageStatus.failed }],
    loadUnsentContents: [kind],
    failUnfinishedMessages: ['没有发出'],
    loadUnsettledMessages: [peerId],
    findArrivedCopy: [unsent!],
    deleteUnsentMessage: [unsent!],
  };
}
