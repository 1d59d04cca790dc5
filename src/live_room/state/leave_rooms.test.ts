/*
 * Opens and releases a hundred rooms with their holders and then counts what is left. Signals that
 * outlive the rooms report whether they are still being watched, fake timers can be counted, and
 * each room's worker commands are collected. The peaks during the visits are recorded too, because
 * zeros at the end would prove nothing if no timer or listener had existed.
 */
import { Signal } from '@preact/signals-core';
import { expect, test, vi } from 'vitest';
import type { AccountRecord } from '#data/people/account_record.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { roomContestWire as told } from '#data/rooms/wire.ts';
import { TestRoom } from '#testing/test_room.ts';
import { EntranceLanes } from '../audience/entrance_lanes.ts';
import { RoomRankings } from '../audience/room_rankings.ts';
import { RoomUserListModel } from '../audience/room_user_list_model.ts';
import { RoomChatFeed } from '../chat/room_chat_feed.ts';
import { RoomSessionController } from '../contest/room_session_controller.ts';
import { RoomNoticeQueue } from '../notices/room_notice_queue.ts';
import { RoomPanelModel } from '../page/room_panel_model.ts';
import { RoomSideState } from '../sides/room_side_state.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import { roomServerWire, roomRequests as wire } from '../wire.ts';
import { RoomActivities } from './room_activities.ts';
import { RoomEventList } from './room_event_list.ts';

test('a hundred rooms in a row leave no worker, timer or listener behind', async () => {
  // Has to come before the first room, so that the timers created by the rooms are counted.
  vi.useFakeTimers();
  // `watched` runs for a signal's first subscriber and `unwatched` after its last, so this is the
  // number of lasting signals in use at the moment.
  let listeners = 0;
  /** A signal that outlives the rooms and counts its subscribers. */
  const lasting = <T>(value: T) =>
    new Signal(value, { watched: () => listeners++, unwatched: () => listeners-- });
  const accountRecord = lasting(newUserProfile({ id: '1' }) as AccountRecord);
  const unreadTotal = lasting(1);
  // Shared by all the rooms and therefore released once, after the loop.
  const media = new RoomMediaController(new Signal(null));
  const seen = { timers: 0, listeners: 0 };
  const workers: string[] = [];
  // A contest under way at any present-day clock time: it starts at 0 and turns at 1e15, while
  // `Date.now()` is near 1.7e12.
  const contest = { id: 4, peerId: '8', startsAt: 0, turnsAt: 1e15, endsAt: 2e15, ownScore: 1, peerScore: 1 };

  for (let count = 0; count < 100; count++) {
    const { room, gateway, receive, commands, asked } = new TestRoom({ followed: false });
    gateway.answer(wire.offerPath, { [wire.offered]: true, [wire.seconds]: 60 });
    gateway.answer(wire.contestPath, { [told.contest]: contest });
    const feed = new RoomChatFeed(room, { accountRecord });
    const side = new RoomSideState(room, { unreadTotal }, undefined);
    const session = new RoomSessionController(
      room,
      new RoomPanelModel(),
      media,
      { lookupCachedOrLoad: async () => room.host.value },
      Date.now,
    );
    const others = [
      new RoomUserListModel(room),
      new RoomNoticeQueue(room),
      new RoomActivities(room, Date.now),
      new RoomEventList(room),
      new RoomRankings(room),
      new EntranceLanes(room, { accountRecord }, { catalogue: lasting(null) }),
    ];
    // A computed signal holds on to its sources only while something subscribes to it.
    const stop = side.unreadCount.subscribe(() => {}); // as a view does
    room.start();
    // Leaves rooms at different stages of entering, after 0 to 4 milliseconds; round 7, for
    // example, waits 2.
    await vi.advanceTimersByTimeAsync(count % 5);
    receive({ history: [], arrivals: [] });
    seen.timers = Math.max(seen.timers, vi.getTimerCount());
    seen.listeners = Math.max(seen.listeners, listeners);
    stop();
    // The room goes last, as the other holders were built on it.
    for (const holder of [...others, session, side, feed, room]) holder.release();
    workers.push(...commands);
    // If the room made requests, the last one must be the one for leaving. Without any request the
    // fallback satisfies the check.
    expect(asked.at(-1)?.url ?? roomServerWire.leavePath).toContain(roomServerWire.leavePath);
  }
  media.release();
  // Lets timers that are already due and pending promises finish before the count.
  await vi.advanceTimersByTimeAsync(0);
  expect(Math.min(seen.timers, seen.listeners), 'while a room is open').toBeGreaterThan(0);
  expect([vi.getTimerCount(), listeners]).toEqual([0, 0]);
  const count = (command: string) => workers.filter((one) => one === command).length;
  // More than half of the rooms must really have started a worker, and there must be as many
  // releases as starts.
  expect([count('start') > 50, count('release')]).toEqual([true, count('start')]);
});
