/*
 * Drives the inbox through a fake gateway and session: it sums the unread counts, clears one
 * sender and is emptied by a sign-out.
 */
import { expect, test } from 'vitest';
import { inboxEntryWire as wire } from '#data/chat/wire.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { inboxRequests } from '../wire.ts';
import { InboxStore } from './inbox_store.ts';

const entry = (id: number, kind: number, unread: number) => ({
  [wire.id]: id,
  [wire.kind]: kind,
  [wire.title]: '通知',
  [wire.iconUrl]: '',
  [wire.unreadCount]: unread,
});

test("counts unread notices until a sender's notices are seen or the person signs out", async () => {
  const announcement = entry(7, 1, 4);
  // The empty object is left out, so three entries remain with 4 + 5 + 2 = 11 unread.
  const entries = [announcement, entry(7, 0, 5), {}, entry(8, 0, 2)];
  const gateway = new FakeGateway({ [inboxRequests.entriesPath]: { [inboxRequests.entries]: entries } });
  const session = new FakeSession('1');
  const store = releaseAfterTest(new InboxStore(session, gateway));
  await expect.poll(() => store.unreadTotal.value).toBe(11);
  expect(store.entries.value).toHaveLength(3);
  store.clearUnreadFor(7);
  // Two entries have the id 7; the one of kind 1 keeps its 4.
  expect(store.entries.value.map(({ unreadCount }) => unreadCount)).toEqual([4, 0, 2]);
  store.clearUnreadFor(99);
  expect(store.unreadTotal.value).toBe(6);

  // Sender 8 is cleared while this answer is on its way, so its 2 becomes 0 again on arrival.
  // Sender 7 was cleared before the request and returns to 5.
  const answer = gateway.hold(inboxRequests.entriesPath);
  const refreshed = store.refresh();
  store.clearUnreadFor(8);
  answer.release();
  await refreshed;
  expect(store.entries.value.map(({ unreadCount }) => unreadCount)).toEqual([4, 5, 0]);
  session.signOut();
  expect([store.entries.value, store.unreadTotal.value]).toEqual([[], 0]);
});
