/*
 * Runs the inbox list in a real browser with real scrolling and touches, over stores that the
 * tests change through signals. A helper mounts the list in a layer stack and hands back those
 * signals and the mocks that record openings, pushes and deletions. The tests follow what a person
 * sees: rows that hold still or glide, the conversation a tap reaches, headings, errors and swiped
 * rows. Some of them depend on real time, so their pauses have to stay in step with the list's
 * animation and with the delay after a tap.
 */
import type { ComponentType } from 'preact';
import { expect, test, vi } from 'vitest';
import { AccountStateStore } from '#account/account_state_store.ts';
import { AppStateStore } from '#account/chat/app_state_store.ts';
import { InboxStore } from '#account/lists/inbox_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Emitter } from '#core/emitter.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { ConversationRow } from '#data/chat/conversation.ts';
import { type InboxEntry, InboxEntryKind } from '#data/chat/inbox_entry.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { Platform } from '#platform/platform.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { drag, touch } from '#testing/drag.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { InboxList, type InboxListProps } from './inbox_list.tsx';

/**
 * Shared by the whole file, unlike the other mocks, so a test that makes it fail has to clear its
 * calls first and restore it at the end.
 */
const refresh = vi.fn(async () => {});

const conversation = (number: number): ConversationRow => ({
  peerId: String(number),
  peer: null,
  lastMessage: null,
  lastEntry: { kind: 0, text: `第${number}句`, time: 1 },
  unreadCount: 0,
  latestTime: 1,
});

const entry = (id: number, kind: InboxEntryKind, title: string): InboxEntry => ({
  id,
  kind,
  title,
  iconUrl: '',
  time: null,
  preview: null,
  unreadCount: 0,
});

/**
 * The inbox as a tab, with notices. Tests that pass InboxList itself get the plain list for
 * choosing a conversation.
 */
const WithNotices = ({ open }: InboxListProps) => <InboxList notices open={open} />;

function show(
  count: number,
  given: readonly InboxEntry[] = [],
  Page: ComponentType<InboxListProps> = WithNotices,
) {
  const all = Array.from({ length: count }, (_, number) => conversation(number));
  const conversations = new ValueHolder<readonly ConversationRow[]>(all);
  const entries = new ValueHolder(given);
  const error = new ValueHolder<unknown>(null);
  // Removes the row from the source signal, so a deletion is visible in the list as it would be
  // with a real store.
  const deleteConversation = vi.fn(async (peerId: string) => {
    conversations.update((rows) => rows.filter((row) => row.peerId !== peerId));
  });
  const chats = {
    conversations,
    error,
    notice: new ValueHolder(null),
    // The conversations carry no peer, so the visible names come from here: id 3 is shown as 朋友3.
    findPeer: (peerId: string) => newUserProfile({ id: peerId, displayName: `朋友${peerId}` }),
    syncConversations: async () => {},
    deleteConversation,
  };
  const push = vi.fn(async () => undefined);
  // Two navigations are in play: this real layer stack shows the page and its dialogs, while the
  // list itself finds only a mock push in the scope.
  const navigation = releaseAfterTest(new Navigation({}).layers);
  const holders = releaseAfterTest(new HolderScope())
    .lend(AccountStateStore, { accountRecord: new ValueHolder({}) } as never)
    .lend(InboxStore, { entries, refresh, refreshIfStale: async () => {} } as never)
    .lend(AppStateStore, chats as never)
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never)
    .lend(Platform, { connectivity: { restored: new Emitter() } } as never)
    .lend(Navigation, { push } as never);
  const open = vi.fn(async () => {});
  navigation.reset(() => <Page open={open} />);
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={navigation} />
    </HolderProvider>,
  );
  return { view, conversations, entries, error, open, push, deleteConversation };
}

/**
 * Top edge of the row with exactly this name. It is undefined when the row is not in the document,
 * which is normal for a row scrolled far away in a virtual list.
 */
const topOf = (text: string) =>
  [...document.querySelectorAll('.who')].find((who) => who.textContent === text)?.getBoundingClientRect().top;
const headings = () => [...document.querySelectorAll('.inbox-heading')].map(({ textContent }) => textContent);

test('the row being read stays in place when another conversation moves to the top', async () => {
  const { view, conversations } = show(60);
  await expect.element(view.getByText('朋友3', { exact: true })).toBeVisible();
  const scroller = document.querySelector('[data-virtuoso-scroller]')!;
  // A row is 72 pixels high. The test waits until the scroll height covers all 60 rows, since a
  // jump to 1500 needs that much content.
  await expect.poll(() => scroller.scrollHeight).toBeGreaterThan(60 * 72);
  // The listener is attached before the drag; added afterwards, it could miss the end of the
  // scroll.
  const scrolled = new Promise((done) => scroller.addEventListener('scrollend', done, { once: true }));
  await (await drag({ x: 200, y: 600 }, { x: 200, y: 500 })).lift(); // while a finger is down, nothing moves
  await scrolled;
  scroller.scrollTop = 1500;
  await expect.element(view.getByText('朋友25', { exact: true })).toBeVisible();
  const before = topOf('朋友25');
  // Moves one conversation to the front and keeps the order of the others, as a new message would.
  const rise = (peerId: string) =>
    conversations.update((rows) => [
      ...rows.filter((row) => row.peerId === peerId),
      ...rows.filter((row) => row.peerId !== peerId),
    ]);
  rise('50');
  // Row 50 leaves its place below the view and arrives above it, so the content above row 25 grows
  // by one row. The scroll position must follow, 1500 + 72 = 1572, to keep row 25 at the same
  // height on the screen.
  await expect.poll(() => scroller.scrollTop).toBe(1572);
  expect(topOf('朋友25')).toBe(before);
  rise('25');
  // When the row being read is itself the one that moves, the view does not follow it to the top.
  await expect.poll(() => topOf('朋友25')).toBeUndefined();
  scroller.scrollTop = 0;
  // The front is now 25, then 50, so the two tops lie exactly one row apart once the movement has
  // ended.
  await expect.poll(() => topOf('朋友50')! - topOf('朋友25')!, { timeout: 10_000 }).toBe(72); // still gliding
});

test('a tap opens the conversation that lay there when the person aimed, also if a new message has just moved the rows', async () => {
  const { view, conversations, open } = show(5);
  await expect.element(view.getByText('朋友4', { exact: true })).toBeVisible();
  const nameAt = (x: number, y: number) =>
    document.elementFromPoint(x, y)?.closest('.inbox-row')?.querySelector('.who')?.textContent;
  const row = view.getByText('朋友1', { exact: true }).element().closest('.inbox-row')!;
  // A fixed point 5 pixels inside the second row. Later taps use the same point, whichever
  // conversation has moved there.
  const place = { x: 200, y: row.getBoundingClientRect().top + 5 };
  const tap = async (below = 0) => {
    await touch('touchStart', { x: place.x, y: place.y + below });
    await touch('touchEnd');
  };
  // The order becomes 4, 0, 1, 2, 3, so 朋友1 slides away from the point and 朋友0 takes it over.
  conversations.update((rows) => [rows[4]!, ...rows.slice(0, 4)]);
  // Polls every 5 ms to catch the moment when another row has reached the point but the person
  // can't have noticed yet. The tap must still open 1.
  await expect.poll(() => nameAt(place.x, place.y), { interval: 5 }).not.toBe('朋友1'); // the rows still glide
  await tap();
  await expect.poll(() => open.mock.calls).toEqual([['1']]);
  // Long enough for the aim to expire: the same tap now means the row that is really there, 0.
  await new Promise((done) => setTimeout(done, 400));
  await tap();
  await expect.poll(() => open.mock.calls).toEqual([['1'], ['0']]);

  await new Promise((done) => setTimeout(done, 100)); // just after a tap the rows stay in place
  // The order becomes 3, 4, 0, 1, 2, which puts 4 at the point where 0 was.
  conversations.update((rows) => [rows[4]!, ...rows.slice(0, 4)]);
  await new Promise((done) => setTimeout(done, 130));
  // Changes a row but not the order. Such an update in the middle of the glide must not make the
  // earlier place of 0 count again.
  conversations.update(([first, ...rows]) => [{ ...first!, unreadCount: 1 }, ...rows]); // while the rows still glide
  await new Promise((done) => setTimeout(done, 260));
  // 65 pixels below the row's top, still within its 72. By now 390 ms have passed since the rows
  // moved, so the tap belongs to 4.
  await tap(60);
  await expect.poll(() => open.mock.calls).toEqual([['1'], ['0'], ['4']]);
});

test('a heading shows only when its section has rows', async () => {
  const { view, conversations, entries } = show(0);
  await expect.element(view.getByText('还没有消息，去认识新朋友吧')).toBeVisible();
  expect(headings()).toEqual([]);
  entries.value = [entry(1, InboxEntryKind.sender, '活动中心')];
  await expect.poll(headings).toEqual(['通知']);
  conversations.value = [conversation(1)];
  await expect.poll(headings).toEqual(['通知', '聊天']);
});

test('unreadable chats show the reason below the notices', async () => {
  const { view, error } = show(0, [entry(1, InboxEntryKind.sender, '活动中心')]);
  error.value = new Error('请更新应用');
  await expect.element(view.getByText('请更新应用')).toBeVisible();
  await expect.element(view.getByText('活动中心')).toBeVisible();
});

test('a refused refresh says so when the list opens; to choose somebody, the known chats will do', async () => {
  refresh.mockClear().mockRejectedValue(new Error('今天不行'));
  const { view } = show(1);
  await expect.element(view.getByText('今天不行')).toBeVisible();
  expect(refresh).toHaveBeenCalledOnce();
  const choosing = show(1, [], InboxList);
  await expect.element(choosing.view.getByText('朋友0')).toBeVisible();
  // Nothing visible marks a request that is not made, so the test gives an unwanted one time to
  // happen before it counts again.
  await new Promise((done) => setTimeout(done, 300));
  expect(refresh).toHaveBeenCalledOnce();
  refresh.mockResolvedValue(undefined);
});

test('when choosing a conversation, the list shows nothing else', async () => {
  const notice = entry(1, InboxEntryKind.sender, '活动中心');
  const { view, open } = show(1, [notice], InboxList);
  await view.getByText('朋友0', { exact: true }).click();
  expect(open.mock.calls).toEqual([['0']]);
  // The notice was given but must not appear: one row in all, and no heading even for the chats.
  expect([headings(), document.querySelectorAll('.inbox-row').length]).toEqual([[], 1]);
});

test('entries open messages, the help page or nothing', async () => {
  const { sender, announcement, help } = InboxEntryKind;
  const { view, push } = show(0, [
    entry(1, sender, '活动'),
    entry(2, announcement, '公告'),
    entry(3, help, '帮助'),
  ]);
  for (const title of ['活动', '公告', '帮助']) await view.getByText(title).click();
  // Three taps make two pushes, because an announcement opens nothing. The sender's title and icon
  // travel with its id.
  expect(push.mock.calls).toMatchObject([
    [{ name: 'senderMessages' }, { senderId: 1, title: '活动', iconUrl: '' }],
    [{ name: 'help' }],
  ]);
});

test('one row is open at a time, and deleting a conversation asks first', async () => {
  const { view, open, deleteConversation } = show(5);
  await expect.element(view.getByText('朋友4', { exact: true })).toBeVisible();
  // Counts the rows whose cover element is present, which the test takes as the sign of an open
  // row.
  const openRows = () => document.querySelectorAll('.swipe-row > .cover').length;
  const swipe = async (text: string) => {
    const y = topOf(text)!;
    await (await drag({ x: 300, y }, { x: 200, y })).lift();
  };
  await swipe('朋友1');
  await expect.poll(openRows).toBe(1);
  // Opening a second row has to close the first, so the count stays at 1.
  await swipe('朋友2');
  await expect.poll(openRows).toBe(1);
  const action = view.getByRole('button', { name: '删除和朋友2的聊天' });
  await action.click();
  await view.getByRole('button', { name: '取消' }).click();
  expect(deleteConversation).not.toHaveBeenCalled();
  await action.click();
  // The search is limited to the dialog, since the name of the row's own action also contains 删除.
  await view.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await expect.element(view.getByText('朋友2', { exact: true })).not.toBeInTheDocument();
  await expect.poll(openRows).toBe(0);
  await view.getByText('朋友3', { exact: true }).click();
  // Only the last plain tap opened a conversation; the swipes, the action and the dialog's buttons
  // did not.
  expect(open.mock.calls).toEqual([['3']]);
});
