import { beforeEach, expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { LoadOutcome } from '#core/paged_list.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { ConversationRow } from '#data/chat/conversation.ts';
import type { AccountRecord } from '#data/people/account_record.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { InboxController, type InboxControllerOptions } from './inbox_controller.ts';

const row = (peerId: string) => ({ peerId }) as ConversationRow;

function start(changes: Partial<InboxControllerOptions> = {}) {
  const conversations = new ValueHolder<readonly ConversationRow[]>([]);
  const accountRecord = new ValueHolder<AccountRecord | null>(null);
  const asked: string[] = [];
  const ask = (what: string) => async () => void asked.push(what);
  const failures: unknown[] = [];
  const deleteConversation = vi.fn(async () => {});
  const options = {
    account: { accountRecord, refreshCurrentUser: ask('account') },
    inbox: { refreshInboxEntries: ask('notices') },
    chats: {
      conversations,
      error: new ValueHolder(null),
      syncConversations: ask('chats'),
      deleteConversation,
    },
    restored: new Emitter(),
    open: vi.fn(async () => {}),
    onFailure: (error: unknown) => void failures.push(error),
    ...changes,
  };
  const controller = releaseAfterTest(new InboxController(options));
  const shown = () => controller.conversations.value.map(({ peerId }) => peerId);
  return { controller, deleteConversation, conversations, asked, failures, shown };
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
  controller.touch(); // touched again at once
  vi.advanceTimersByTime(1000);
  expect(shown()).toEqual(['a', 'b']);
  controller.letGo();
  expect(shown()).toEqual(['a', 'b']);
  vi.advanceTimersByTime(100);
  expect(shown()).toEqual(['b', 'a']);
});

test('two quick taps open one conversation; the next can be opened after it has closed or failed', async () => {
  let fail = (_: Error) => {};
  const open = vi.fn(
    () =>
      new Promise((_, reject) => {
        fail = reject;
      }),
  );
  const { controller } = start({ open });
  controller.reveal('b');
  const opened = controller.openConversation('a');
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

test('a failed first load shows no error, a failed pull does; loaded conversations stay', async () => {
  const offline = new Error('offline');
  const inbox = { refreshInboxEntries: vi.fn().mockRejectedValue(offline) };
  const { controller, conversations, failures } = start({ inbox });
  controller.start();
  await vi.advanceTimersByTimeAsync(0);
  expect([controller.state.value, failures]).toMatchObject([{ loaded: false, error: offline }, []]);
  expect(await controller.refresh()).toBe(LoadOutcome.failure);
  expect(failures).toEqual([offline]);
  conversations.value = [row('a')];
  expect(controller.state.value).toMatchObject({ items: [row('a')], loaded: true });
  inbox.refreshInboxEntries.mockResolvedValue(undefined);
  expect(await controller.refresh()).toBe(LoadOutcome.success);
  expect(controller.state.value.error).toBeUndefined();
});

test('loads again when the network is back', async () => {
  const restored = new Emitter();
  const inbox = { refreshInboxEntries: vi.fn().mockRejectedValueOnce(new Error('offline')) };
  const { controller } = start({ inbox, restored });
  await controller.refresh();
  restored.emit();
  await vi.advanceTimersByTimeAsync(0);
  expect(controller.state.value).toEqual({ items: [], next: -1, loaded: true, error: undefined });
  restored.emit();
  expect(inbox.refreshInboxEntries).toHaveBeenCalledTimes(2);
});

test('requests the person’s chat id first when it is missing', async () => {
  const { controller, asked } = start();
  await controller.refresh();
  expect(asked).toEqual(['notices', 'account', 'chats']);
});

test('deleting a conversation closes its open row; the row stays when deleting fails', async () => {
  const { controller, deleteConversation } = start();
  controller.reveal('a');
  deleteConversation.mockRejectedValueOnce(new Error('offline'));
  await expect(controller.deleteConversation('a')).rejects.toThrow('offline');
  expect(controller.revealedPeer.value).toBe('a');
  await controller.deleteConversation('a');
  expect([controller.revealedPeer.value, controller.state.value.loaded]).toEqual([null, true]);
});
