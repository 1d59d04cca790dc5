import { beforeEach, expect, test, vi } from 'vitest';
import type { ConversationRow } from '#data/chat/conversation.ts';
import type { ChatId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { ConversationList } from './conversation_list.ts';

let rows: ConversationRow[];
const fetchUserProfilesByIds = vi.fn(
  async (_: Iterable<ChatId>, _options?: { anew?: boolean }) => new Map<ChatId, UserProfile>(),
);
/** The requested people, and whether those in the cache were requested too. */
const asked = () => fetchUserProfilesByIds.mock.calls.map(([ids, options]) => [[...ids], options?.anew]);

beforeEach(() => {
  vi.useFakeTimers();
  fetchUserProfilesByIds.mockClear();
  rows = ['a', 'b'].map(rowOf);
});

const rowOf = (peerId: ChatId) => ({ peerId, unreadCount: 0 }) as ConversationRow;

function openList(): ConversationList {
  const database = {
    loadConversationRows: async () => [...rows],
    markConversationRead: async () => false,
    savePeers: async () => {},
  };
  const profiles = { findByAlias: () => undefined, fetchUserProfilesByIds };
  return releaseAfterTest(new ConversationList(database, profiles));
}

test('names that could not be loaded are requested again every ten seconds, however many requests have failed', async () => {
  const list = openList();
  for (let failure = 0; failure < 4; failure++) fetchUserProfilesByIds.mockRejectedValueOnce(unreachable());
  await list.reloadConversations();
  await vi.advanceTimersByTimeAsync(100);
  await list.reloadConversations();
  await vi.advanceTimersByTimeAsync(25_000);
  expect(asked()).toHaveLength(4);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked().slice(4)).toEqual([[['a', 'b'], true]]);
});

test("a stranger's first message does not put off the new names of all others", async () => {
  const list = openList();
  await list.reloadConversations();
  await vi.advanceTimersByTimeAsync(6 * 60_000);
  rows.push(rowOf('c'));
  await list.reloadConversations();
  await vi.advanceTimersByTimeAsync(1000);
  list.askForPeersAgain();
  await list.reloadConversations();
  expect(asked().slice(1)).toEqual([
    [['c'], true],
    [['a', 'b', 'c'], true],
  ]);
});

test('names are requested again once they are old, not with each look at the list', async () => {
  const list = openList();
  await list.reloadConversations();
  const look = async () => {
    await vi.advanceTimersByTimeAsync(3 * 60_000);
    list.askForPeersAgain();
    await list.reloadConversations();
    return asked().length;
  };
  expect([await look(), await look(), await look()]).toEqual([1, 2, 2]);
});

test('somebody who writes again after their conversation was deleted has a name at once', async () => {
  const list = openList();
  for (const peerIds of [['a', 'b'], ['a'], ['a', 'b']]) {
    rows = peerIds.map(rowOf);
    await list.reloadConversations();
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(asked()).toEqual([
    [['a', 'b'], true],
    [['b'], false],
  ]);
});
