/*
 * Plays ten updates of a chat through a real `RoomChatFeed` and `DrawnLines` on fake timers, and
 * checks which lines were rendered at some point. `drawnOf` first fills the list, because lines
 * are paced only once enough older ones are there, and then collects rendered lines by object
 * identity.
 */
import { expect, test, vi } from 'vitest';
import { newUserInfoFromProfile } from '#data/people/user_info.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { newRoomChatLine, type RoomChatLine } from '#data/rooms/room_messages.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { DrawnLines } from './drawn_lines.ts';
import { RoomChatFeed } from './room_chat_feed.ts';

const UPDATE_MS = 2000;

/** Lets ten updates of a chat arrive. Returns the drawn lines among theirs. */
async function drawnOf(update: readonly Partial<RoomChatLine>[]): Promise<RoomChatLine[]> {
  vi.useFakeTimers();
  const { room, receive } = new TestRoom();
  releaseAfterTest(room);
  // No sender here has this id, so no line jumps the queue as the person's own.
  const me = { accountRecord: { peek: () => ({ id: '1' }) } } as never;
  const drawn = releaseAfterTest(new DrawnLines(releaseAfterTest(new RoomChatFeed(room, me))));
  drawn.fill(300);
  room.start();
  await vi.advanceTimersByTimeAsync(0);
  const sender = newUserInfoFromProfile(newUserProfile({ id: '9' }));
  const line = (more: Partial<RoomChatLine> = {}) =>
    newRoomChatLine({ kind: 'chat', text: '', sender, ...more });
  // With a height of 300, 13 lines fill the list. These 50 exceed that, so later updates are
  // paced. Their id 1 keeps them out of the result.
  receive({ lines: Array.from({ length: 50 }, () => line({ id: 1 })) });
  const seen = new Set<RoomChatLine>();
  const stop = drawn.lines.subscribe((lines) => {
    for (const one of lines) if (one.id !== 1) seen.add(one);
  });
  for (let count = 0; count < 10; count++) {
    receive({ lines: update.map(line) });
    await vi.advanceTimersByTimeAsync(UPDATE_MS);
  }
  stop();
  return [...seen];
}

const chatter = (count: number) => Array<object>(count).fill({});

// Twelve lines need 12 × 125 = 1500 ms, which fits into 2000 ms, so none is left out.
test('six lines a second all appear', async () => {
  expect(await drawnOf(chatter(12))).toHaveLength(120);
});

test('of a flood some lines appear, and all those of the service and the host', async () => {
  const host = newUserInfoFromProfile(newUserProfile({ id: '7' }));
  const update = [...chatter(20), { kind: 'official' as const }, ...chatter(20), { sender: host }];
  // These 42 lines would need 5250 ms, so they are a flood with floor(2000 / 450) = 4 places. Two
  // go to the official line and the host's, two to chatter: about 40 lines in ten updates.
  const drawn = await drawnOf(update);
  expect(drawn.filter(({ kind }) => kind === 'official')).toHaveLength(10);
  expect(drawn.filter(({ sender }) => sender === host)).toHaveLength(10);
  expect(drawn.length).toBeGreaterThan(30);
  expect(drawn.length).toBeLessThan(60);
});
