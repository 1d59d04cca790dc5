/*
 * Drives a `RoomChatFeed` through a `TestRoom`: updates passed to `receive` become chat lines or
 * arrivals, while `answer` sets how the server responds to a sent text. `asked` and `commands`
 * then show what the feed requested. Welcomes, follow prompts and arrivals depend on time, so the
 * tests advance fake timers. The signed-in person is the shared variable `me`, which is set anew
 * before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { AccountRecord } from '#data/people/account_record.ts';
import { newUserInfoFromProfile } from '#data/people/user_info.ts';
import { newUserProfile, type UserProfile } from '#data/people/user_profile.ts';
import { newRoomChatLine, type RoomChatLine } from '#data/rooms/room_messages.ts';
import { roomEventPayloadWire as told } from '#data/rooms/wire.ts';
import { HttpError } from '#platform/platform.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { arrivalTexts, texts } from '../texts.ts';
import { talkRefusals, roomServerWire as wire } from '../wire.ts';
import { RoomChatFeed } from './room_chat_feed.ts';

const person = (id: string, known: Partial<UserProfile> = {}) =>
  newUserInfoFromProfile(newUserProfile({ id, ...known }));
const line = (id: number) => newRoomChatLine({ kind: 'chat', id, text: `${id}`, sender: person('9') });
/**
 * Newest first, as the feed keeps its lines: `linesUpTo(5, 2)` gives the ids 5 and 4.
 */
const linesUpTo = (id: number, count: number) => Array.from({ length: count }, (_, at) => line(id - at));
const read = (lines: readonly RoomChatLine[]) => lines.map(({ text }) => text);

/**
 * `peek` reads `me` at each call, so a test can change the person or sign them out after the feed
 * was built.
 */
const account = { accountRecord: { peek: () => me } } as { accountRecord: { peek(): AccountRecord | null } };
let me: AccountRecord | null;

beforeEach(() => {
  // Must come before `enter`, because the feed starts its follow prompt timer in the constructor.
  vi.useFakeTimers();
  me = { ...newUserProfile({ id: '1', displayName: '我' }) } as AccountRecord;
});

async function enter(host: Partial<UserProfile> = {}) {
  const test = new TestRoom(host);
  const feed = new RoomChatFeed(test.room, account as never);
  releaseAfterTest(test.room);
  releaseAfterTest(feed);
  test.room.start();
  await vi.waitFor(() => expect(test.started).toBe(true));
  return { test, feed };
}

test('keeps the newest 520 lines and emits every change', async () => {
  const { test, feed } = await enter();
  // Five updates of 103 lines make 515, just below the limit, so nothing has been removed before
  // the listener is added.
  for (let id = 103; id <= 515; id += 103) test.receive({ lines: linesUpTo(id, 103) });
  const changes: unknown[] = [];
  feed.changes.listen((change) => {
    const { length } = feed.messages.peek();
    changes.push({ ...change, length });
  });
  test.receive({ lines: linesUpTo(525, 10) });
  expect(feed.messages.value).toHaveLength(520);
  expect(read(feed.messages.value).slice(0, 2)).toEqual(['525', '524']);
  expect(feed.messages.value.at(-1)?.id).toBe(6);
  // Ten more lines make 525, and the oldest five, ids 1 to 5, have to go. Both lengths are 525: an
  // insert is reported when the new lines are already in the list, a removal while the old ones
  // are still there.
  expect(changes).toEqual([
    { kind: 'insert', index: 0, count: 10, length: 525 },
    { kind: 'remove', index: 520, count: 5, length: 525 },
  ]);
});

test('history goes below the first lines, however late it comes, without duplicates', async () => {
  const { test, feed } = await enter();
  test.receive({ lines: linesUpTo(5, 2) });
  // Of the ids 4, 3 and 2, the feed already has 4, so only 3 and 2 are added at the end.
  test.receive({ history: linesUpTo(4, 3) });
  // Only the first history counts, so id 1 never appears.
  test.receive({ history: linesUpTo(2, 1) });
  expect(read(feed.messages.value)).toEqual(['5', '4', '3', '2']);
});

test('the host welcomes the person, and later asks to be followed', async () => {
  const { test, feed } = await enter({ followed: false, masked: true });
  // The welcome is timed from the first history, even an empty one. Without it no welcome would
  // come.
  test.receive({ history: [] });
  await vi.advanceTimersByTimeAsync(3000);
  expect(feed.messages.value).toMatchObject([
    { kind: 'chat', text: texts.welcome, sender: { id: '7', masked: false }, target: { id: '1' } },
  ]);
  // The follow prompt is timed from the feed's construction, not from the welcome: 3000 + 27,000
  // ms reach its 30 seconds.
  await vi.advanceTimersByTimeAsync(27_000);
  expect(feed.messages.value[0]).toMatchObject({ kind: 'followPrompt', sender: { id: '7' } });
});

test('following the host adds a line to the chat', async () => {
  const { feed } = await enter();
  feed.addFollowLine();
  expect(feed.messages.value).toMatchObject([
    { kind: 'chat', text: texts.hostFollowed, sender: { id: '1' }, target: { id: '7' } },
  ]);
});

// Only `false` leads to a prompt. `null` is not enough to ask. No history arrives here, so there
// is no welcome either and the chat stays empty.
test.each([true, null])('a host who is followed (%s) does not ask to be', async (followed) => {
  const { feed } = await enter({ followed });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(feed.messages.value).toEqual([]);
});

test('notable guests get a line each, the others share one place in turn', async () => {
  const { test, feed } = await enter();
  const guests = ['a', 'b', 'c', 'd', 'e'].map((id) => person(id));
  test.receive({ arrivals: [guests[0]!, person('star', { grade: 90 })] });
  // The update lists e, d, c, b, and the feed turns them round to show b first. Only three may
  // wait, so b is dropped. No time has passed since a appeared, so a stays until its 1300 ms are
  // over.
  test.receive({ arrivals: guests.slice(1).reverse() });
  expect(feed.messages.value).toMatchObject([{ kind: 'arrival', text: arrivalTexts.legend }]);
  const seen = [];
  for (let turn = 0; turn < 5; turn++) {
    seen.push(feed.latestArrival.value?.sender.id);
    await vi.advanceTimersByTimeAsync(1300);
  }
  // With nobody left to follow, the last guest stays visible.
  expect(seen).toEqual(['a', 'c', 'd', 'e', 'e']);
});

test('an update shows the next guest sooner, but not at once', async () => {
  const { test, feed } = await enter();
  const arrive = (id: string) => {
    test.receive({ arrivals: [person(id)] });
    return feed.latestArrival.value?.sender.id;
  };
  // The first guest appears at once. The second comes 0 ms later, below the minimum of 700 ms, and
  // has to wait.
  expect([arrive('a'), arrive('b')]).toEqual(['a', 'a']);
  await vi.advanceTimersByTimeAsync(1000);
  // After 1000 ms, c's update may replace a before its 1300 ms are over, but b is first in the
  // queue. That restarts the minimum time, so d changes nothing.
  expect([arrive('c'), arrive('d')]).toEqual(['b', 'b']);
});

test('gifts and removals get a line, a removal without a message does not', async () => {
  const { test, feed } = await enter();
  const removal = (notice: string) =>
    ({ kind: 'removal', payload: { [told.userId]: '5', [told.notice]: notice } }) as const;
  const gift = { giftId: 1, giftName: '灯笼', giftCount: 2, sender: person('9') };
  test.receive({
    giftMessages: [{ ...gift, note: null }],
    events: [removal('再见'), removal(''), { kind: 'removal', payload: {} }],
  });
  expect(feed.messages.value).toMatchObject([
    { kind: 'official', text: '再见', link: null },
    { kind: 'gift', text: '', gift: { giftId: 1, giftName: '灯笼', giftCount: 2 } },
  ]);
});

test('sends a text to the room, and replies to a line', async () => {
  me = { ...me!, masked: true };
  const { test, feed } = await enter();
  const spoken = vi.fn();
  feed.spoken.listen(spoken);
  // An empty text returns before the server is asked, and emits nothing.
  await feed.sendRoomChatText('');
  expect(test.asked).toEqual([]);
  await feed.sendRoomChatText('你好');
  const answered = { ...line(4), sender: person('9', { displayName: '阿树', masked: false }) };
  await feed.sendRoomChatText('是啊', answered);
  expect(test.asked.map(({ body }) => JSON.parse(body as string))).toMatchObject([
    {
      [wire.room]: '9001',
      [wire.speakerId]: '1',
      [wire.speakerMasked]: true,
      [wire.text]: '你好',
      [wire.targetId]: null,
      [wire.scene]: 0,
    },
    { [wire.answeredLine]: 4, [wire.targetId]: '9', [wire.targetName]: '阿树', [wire.targetMasked]: false },
  ]);
  expect(test.asked[0]?.url).not.toContain('token');
  // The empty text counts for neither: each of the two sent texts emits once and refreshes once,
  // so that the new line arrives soon.
  expect([spoken.mock.calls.length, test.commands]).toEqual([2, ['start', 'refresh', 'refresh']]);
});

// Each row has a name, the server's answer and the message that the person gets. A reason given by
// the server is shown as it is, except for an ended session, where the app's own text wins over
// 'x'.
test.each([
  ['the server is unreachable', new Error('socket hang up'), texts.sendFailed],
  ['a refusal with a reason', { [wire.status]: 'other', [wire.message]: '慢一点' }, '慢一点'],
  ['a refusal without one', { [wire.status]: talkRefusals.muted }, texts.muted],
  ['an ended session', { [wire.status]: talkRefusals.sessionEnded, [wire.message]: 'x' }, texts.signedOut],
  ['an unreadable answer', { a: 1 }, texts.sendFailed],
])('explains why a text was refused: %s', async (_, answer, message) => {
  const { test, feed } = await enter();
  test.answer = answer;
  await expect(feed.sendRoomChatText('你好')).rejects.toThrow(message);
  // No refresh: the feed neither takes the text as sent nor waits for it to show up in the chat.
  expect(test.commands).toEqual(['start']);
});

test('a text whose answer was lost is said if the room shows it, and has failed otherwise', async () => {
  const { test, feed } = await enter();
  const own = (id: number) => newRoomChatLine({ kind: 'chat', id, text: '你好', sender: person('1') });
  // The same person has said the same text before. The feed remembers the lines present at
  // sending, so this one must not pass for the new text.
  test.receive({ lines: [own(1)] }); // said earlier
  test.answer = new HttpError('noReply', true, 'socket hang up');
  const said = vi.fn();
  const saying = feed.speak('你好').then(said);
  // This refresh comes from the wait for the lost text, since the one after a success follows only
  // when the line is found.
  await vi.waitFor(() => expect(test.commands).toContain('refresh'));
  expect(said).not.toHaveBeenCalled();
  test.receive({ lines: [own(2)] });
  await saying;

  // An aborted signal ends the wait at once instead of after 5 seconds. Both earlier lines were
  // there before this sending, so neither counts and the original error is thrown.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.abort());
  await expect(feed.speak('你好')).rejects.toThrow(texts.sendFailed);
});

test('sending needs a session and an open room', async () => {
  const { test, feed } = await enter();
  test.room.release();
  await expect(feed.sendRoomChatText('你好')).rejects.toThrow(texts.notConnected);
  // The room is still closed, but the session is checked first, so the person is asked to sign in.
  me = null;
  await expect(feed.sendRoomChatText('你好')).rejects.toThrow(texts.signInFirst);
});
