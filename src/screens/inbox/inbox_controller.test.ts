import { beforeEach, expect, test, vi } from 'vitest';
import { LoadOutcome } from '#core/paged_list.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { ConversationRow } from '#data/chat/conversation.ts';
import type { AccountRecord } from '#data/people/account_record.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { InboxController, type InboxControllerOptions } from './inbox_controller.ts';

const row = (peerId: string) => ({ peerId }) as ConversationRow;

/**
 * Starts with no conversations and no account record, which makes a refresh ask for the account
 * first. Given changes replace whole options, not single members of them.
 */
function start(changes: Partial<InboxControllerOptions> = {}) {
  const conversations = new ValueHolder<readonly ConversationRow[]>([]);
  const accountRecord = new ValueHolder<AccountRecord | null>(null);
  const asked: string[] = [];
  const ask = (what: string) => async () => void asked.push(what);
  const deleteConversation = vi.fn(async () => {});
  const options = {
    account: { accountRecord, refreshCurrentUser: ask('account') },
    inbox: { refresh: ask('notices'), refreshIfStale: ask('missing notices') },
    chats: {
      conversations,
      error: new ValueHolder(null),
      syncConversations: ask('chats'),
      deleteConversation,
    },
    open: vi.fn(async () => {}),
    ...changes,
  };
  const controller = releaseAfterTest(new InboxController(options));
  const shown = () => controller.conversations.value.map(({ peerId }) => peerId);
  return { controller, deleteConversation, conversations, asked, shown };
}

beforeEach(() => {
  vi.useFakeTimers();
});

test('rows do not move under a finger, nor before its tap has been handled', () => {
  const { controller, conversations, shown } = start();
  conversations.value = [row('a'), row('b')];
  expect(shown()).toEqual(['a', 'b']);
  controller.touch();
  conversations.value = [row('b'), row('a')];
  controller.letGo();
  // This touch has to cancel the timer that lifting the finger started. If it did not, the rows
  // would swap during the next 1000 ms with a finger on them.
  controller.touch(); // touched again at once
  vi.advanceTimersByTime(1000);
  expect(shown()).toEqual(['a', 'b']);
  controller.letGo();
  expect(shown()).toEqual(['a', 'b']);
  // The rows are released 60 ms after the finger lifts, so 100 ms is enough; until then the old
  // order holds for the tap that is about to be reported.
  vi.advanceTimersByTime(100);
  expect(shown()).toEqual(['b', 'a']);
});

test('two quick taps open one conversation; the next can be opened after it has closed or failed', async () => {
  let fail = (_: Error) => {};
  const open = vi.fn(
    () =>
      new Promise((_, reject) => {
        // Keeps the promise's reject function, so that the test decides when the open page fails.
        fail = reject;
      }),
  );
  const { controller } = start({ open });
  controller.reveal('b');
  const opened = controller.openConversation('a');
  // Returns at once and is not queued: the first conversation still counts as open. The mock has
  // therefore seen only 'a', and the row revealed before has been hidden.
  await controller.openConversation('b');
  expect([open.mock.calls, controller.openPeer.value, controller.revealedPeer.value]).toEqual([
    [['a']],
    'a',
    null,
  ]);
  fail(new Error('no such page'));
  await expect(opened).rejects.toThrow('no such page');
  expect(controller.openPeer.value).toBeNull();
});

test('a tap opens the conversation that it was aimed at; a scroll was no tap', async () => {
  const open = vi.fn(async () => {});
  const { controller } = start({ open });
  // In the first round the finger aimed at 'a', which wins over the pressed 'b'. In the second the
  // scroll clears the aim, so 'b' opens.
  for (const scrolls of [false, true]) {
    controller.touch('a');
    controller.letGo({ scrolls });
    await controller.openConversation('b');
  }
  // Without a new touch the pressed one opens, because an aim is used for one tap at most.
  await controller.openConversation('c');
  expect(open.mock.calls).toEqual([['a'], ['b'], ['c']]);
});

test('a failed load keeps the conversations, and is tried again with the next look', async () => {
  const offline = new Error('offline');
  const inbox = { refresh: vi.fn().mockRejectedValue(offline), refreshIfStale: vi.fn() };
  const { controller, conversations } = start({ inbox });
  expect(await controller.refresh()).toBe(LoadOutcome.failure);
  expect(controller.state.value).toMatchObject({ loaded: false, error: offline });
  // Rows count as loaded even though the refresh failed, so known chats stay visible.
  conversations.value = [row('a')];
  expect(controller.state.value).toMatchObject({ items: [row('a')], loaded: true });
  inbox.refresh.mockResolvedValue(undefined);
  // The very first call sees the error and starts a full refresh, which clears the error before it
  // waits for anything. The second call, and the whole next round, therefore take the lighter
  // path: one failed and one repeated refresh make 2.
  for (const _ of [1, 2]) {
    controller.refreshIfStale();
    controller.refreshIfStale();
    await vi.advanceTimersByTimeAsync(0);
  }
  expect([controller.state.value.error, inbox.refresh.mock.calls.length]).toEqual([undefined, 2]);
});

test('requests the person’s chat id first when it is missing', async () => {
  const { controller, asked } = start();
  await controller.refresh();
  // Notices and account are requested side by side; the chats wait for the account, as the chat id
  // comes from it.
  expect(asked).toEqual(['notices', 'account', 'chats']);
});

test('deleting a conversation closes its open row; the row stays when deleting fails', async () => {
  const { controller, deleteConversation } = start();
  controller.reveal('a');
  deleteConversation.mockRejectedValueOnce(new Error('offline'));
  await expect(controller.deleteConversation('a')).rejects.toThrow('offline');
  // The row closes only after the service has deleted the conversation, so a failure leaves its
  // action ready for another try.
  expect(controller.revealedPeer.value).toBe('a');
  await controller.deleteConversation('a');
  // The list is empty and was never refreshed, yet it counts as loaded, because the successful
  // deletion shows that the service answers.
  expect([controller.revealedPeer.value, controller.state.value.loaded]).toEqual([null, true]);
});
