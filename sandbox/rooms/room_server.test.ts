/*
 * Runs the application's own room client against a sandbox and checks that both sides agree on
 * lines, gifts, boxes, contests and refusals. `enter` builds the client for one person and returns
 * helpers: `until` keeps asking for polls until a check passes, and `told` gives the chat as plain
 * strings, newest first. The tests change the world directly, for example with `rooms.say`, and
 * wait for the change to reach the client. Each test starts a new sandbox, because they spend
 * coins, close rooms and mute people.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { readAppConfig } from '#data/app_config.ts';
import type { AccountRecord } from '#data/people/account_record.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { readRoomCallSnapshot } from '#data/rooms/room_contest.ts';
import { ClaimCountdownHolder } from '#live_room/boxes/claim_countdown.ts';
import { RoomChatFeed } from '#live_room/chat/room_chat_feed.ts';
import { RoomPoll } from '#live_room/connection/room_poll.ts';
import { readRoomNotice } from '#live_room/notices/room_notice_queue.ts';
import { RoomStateHolder } from '#live_room/state/room_state_holder.ts';
import { texts } from '#live_room/texts.ts';
import { roomServerWire as wire } from '#live_room/wire.ts';
import { texts as sharedTexts } from '#shared/texts.ts';
import { openHttpClient } from '#testing/http_client.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { openSandboxGateway } from '#testing/sandbox_gateway.ts';
import type { Sandbox } from '../sandbox.ts';
import { startSandbox } from '../start_sandbox.ts';
import type { Person } from '../world/people.ts';
import type { Room } from '../world/rooms.ts';

let scope: Scope;
let sandbox: Sandbox;
let room: Room;
let me: Person;
let guest: Person;

beforeEach(async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  scope = new Scope();
  sandbox = await startSandbox();
  room = sandbox.world.rooms.all[0]!;
  // Both come from outside the audience, so that the tests can see them enter and leave it.
  [me, guest] = sandbox.world.people.all.filter((one) => !room.audience.has(one)) as [Person, Person];
});
afterEach(async () => {
  vi.restoreAllMocks();
  // The clients go first: one that still polls would otherwise run into a server that has gone.
  scope.release();
  await sandbox.release();
});

/** Enters the room with the application's own client. */
function enter(person: Person) {
  const token = sandbox.sessions.open(person);
  const gateway = openSandboxGateway(scope, sandbox, person, token);
  const session = { session: new ValueHolder({ userId: person.id, token }), userId: person.id };
  const wallet = scope.own(new WalletStore(session, gateway, new RecordedTelemetry()));
  const state = new RoomStateHolder(room.id, newUserProfile({ id: room.host.id }), {
    gateway,
    session,
    wallet,
    profiles: { lookupCachedOrLoad: async (id) => newUserProfile({ id }) },
    relations: { current: (profile) => profile },
    rooms: { removeItemById: () => {} },
    http: openHttpClient(scope),
    config: readAppConfig(sandbox.deployment),
    // The room server refuses a request without a device, but accepts any text that is not empty.
    deviceId: () => 'test',
    openPoll: (page) => new RoomPoll(page),
  });
  scope.own(state);
  const accountRecord = new ValueHolder(newUserProfile({ id: person.id }) as AccountRecord);
  const feed = scope.own(new RoomChatFeed(state, { accountRecord }));
  state.start();
  /** Polls the room until the check passes. */
  const until = (check: () => void) =>
    vi.waitFor(
      () => {
        // Asks for a poll before every look, so that a test does not have to wait for the server's
        // interval of a whole second.
        state.worker.refresh();
        check();
      },
      { timeout: 5000, interval: 20 },
    );
  const told = () =>
    feed.messages.value
      .filter(({ kind }) => kind !== 'arrival')
      .map(({ sender, text, gift }) => `${sender.displayName}: ${text || gift?.giftName}`);
  return { state, wallet, feed, until, told };
}

test('a new visitor gets the earlier lines, then every event once', async () => {
  const { rooms } = sandbox.world;
  const before = room.lines.map(({ person, text }) => `${person?.name || null}: ${text}`);
  const { state, feed, until, told } = enter(me);
  // The first answer to a new visitor carries no lines, so these come from the history path. The
  // room keeps lines oldest first and the feed newest first, hence the reversal.
  await until(() => expect(told()).toEqual(before.toReversed()));
  expect(room.audience.has(me)).toBe(true);

  rooms.arrive(room, guest);
  rooms.say(room, guest, '大家好');
  guest.coins = 1_000_000;
  rooms.give(room, guest, rooms.gifts[0]!, 3);
  rooms.give(room, guest, rooms.gifts[1]!);
  const gift = `${guest.name}: ${rooms.gifts[0]!.name}`;
  await until(() => expect(told()).toContain(gift));
  // The check passes at once, so each turn asks for one more poll, which would bring a repeated
  // event to light.
  for (let more = 0; more < 3; more++) await until(() => {});
  expect(told().filter((line) => line === `${guest.name}: 大家好` || line === gift)).toHaveLength(2);
  expect(state.worker.figures.value).toMatchObject({ heat: room.coins, audienceCount: room.audience.size });

  await feed.sendRoomChatText(
    '晚上好',
    feed.messages.value.find(({ text }) => text === '大家好'),
  );
  await until(() =>
    expect(feed.messages.value[0]).toMatchObject({ text: '晚上好', target: { id: guest.id } }),
  );

  state.release();
  // `waitFor` gives up after one second by default, long before the server drops a silent visitor
  // after 15, so the client has to report that it leaves.
  await vi.waitFor(() => expect(room.audience.has(me)).toBe(false));
});

test('who enters finds the box that is still closed', async () => {
  sandbox.rooms.dropBox(room);
  const { state, until } = enter(me);
  const boxes = scope.own(new ClaimCountdownHolder(state.worker, state.requests, Date.now));
  await until(() => expect(boxes.state.value.secondsLeft).toBeGreaterThan(0));
});

test('who comes back finds the box that has opened meanwhile, unless they have claimed it', async () => {
  const { boxes } = sandbox.rooms;
  // Goes to `boxes` directly, so no event is logged and no guest claims the box later. The drop
  // time lies 20 seconds further back than the number given: 9 means 29 seconds ago, 8 means 28.
  const openedAgo = (seconds: number) => boxes.drop(room, Date.now() - (20 + seconds) * 1000)[0];
  boxes.claim(me, openedAgo(9));
  const open = openedAgo(8);
  const { state, until } = enter(me);
  const holder = scope.own(new ClaimCountdownHolder(state.worker, state.requests, Date.now));
  await until(() => expect(holder.state.value).toMatchObject({ item: { itemId: open }, secondsLeft: null }));
  await holder.claim(holder.state.value.item!);
  expect(holder.state.value.item).toBeNull();
});

test('a gift is paid for and shown to everyone in the room, unless it costs too much', async () => {
  const { state, wallet, until, told } = enter(me);
  await until(() => expect(told()).not.toEqual([]));
  const gateway = openSandboxGateway(scope, sandbox, me);
  const session = { session: new ValueHolder({ userId: me.id, token: '' }), userId: me.id };
  const { gifts } = await scope.own(new MaterialCatalogStore(session, gateway)).ready();
  const [gift] = gifts;
  // Exactly the price of two, so that the balance ends at 0 and one more gift cannot be paid for.
  me.coins = gift!.price * 2;
  await new Promise<void>((resolve, reject) => {
    state.sendWithAck(gift!, 2, 'test', resolve).catch(reject);
  });
  await until(() => expect(told()[0]).toBe(`${me.name}: ${gift!.name}`));
  await vi.waitFor(() => expect(wallet.balance.value?.coins).toBe(0));
  await expect(state.sendCommandRequest(gift!, 1, 'test')).rejects.toMatchObject({ code: 16002 });
});

test('a first gift that reaches the room’s goal is announced once, also for a host without a name', async () => {
  const { state, until, told } = enter(me);
  const kinds: string[] = [];
  const notices: string[] = [];
  state.worker.updates.listen(({ events = [] }) => {
    for (const { kind, payload } of events) {
      kinds.push(kind);
      const notice = kind === 'notice' && readRoomNotice(payload);
      if (notice) notices.push(notice.map(({ text }) => text).join(''));
    }
  });
  room.host.name = '';
  await until(() => expect(told()).not.toEqual([]));
  const [gift] = sandbox.world.rooms.gifts;
  guest.coins = 1_000_000;
  // Rounded up, so the gift is worth at least 30,000 coins: at a price of 7 that takes 4,286
  // pieces, worth 30,002.
  sandbox.world.rooms.give(room, guest, gift!, Math.ceil(30_000 / gift!.price));
  sandbox.world.rooms.give(room, guest, gift!);
  // Both gifts report the room's activities, but the second reaches no further aim, so the change
  // is told once. The server announces the goal before the gift, which fixes the order of the two
  // notices.
  await until(() => expect(kinds.filter((kind) => kind === 'activities')).toHaveLength(2));
  expect(kinds.filter((kind) => kind === 'activitiesChanged')).toHaveLength(1);
  expect(notices).toEqual([
    expect.stringMatching(`^${sharedTexts.nobody} 的直播间完成了`),
    `${guest.name} 在 ${sharedTexts.nobody} 的直播间送出${gift!.name}`,
  ]);
});

test('after a network failure nothing is lost or repeated', async () => {
  const { until, told } = enter(me);
  await until(() => expect(told()).not.toEqual([]));
  // The room server works out a poll before it cuts the connection, so a lost answer may already
  // hold new lines. The client has to ask again from its old cursors.
  sandbox.switches.drop(wire.pollPath, 5);
  for (const text of ['一', '二', '三']) {
    sandbox.world.rooms.say(room, guest, text);
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  // Does not go through `until`, so the client has to try again by itself.
  await vi.waitFor(() => expect(sandbox.switches.count(wire.pollPath)).toBeGreaterThan(1));
  await until(() => expect(told()[0]).toBe(`${guest.name}: 三`));
  // A lost line would leave a gap in these three, and a repeated one would push the oldest out.
  expect(told().slice(0, 3)).toEqual(['三', '二', '一'].map((text) => `${guest.name}: ${text}`));
});

test('the room server refuses texts, removes people and reports the end', async () => {
  const { state, feed, until, told } = enter(me);
  await until(() => expect(told()).not.toEqual([]));
  sandbox.rooms.muted.add(me);
  await expect(feed.sendRoomChatText('在吗')).rejects.toThrow(texts.muted);
  // A closed room keeps its log, so the removal below still reaches the client.
  sandbox.world.rooms.close(room);
  await until(() => expect(state.ended.value).toBe(true));
  sandbox.rooms.remove(room, me, '请文明发言');
  await until(() => expect(state.removed.value).toBe('请文明发言'));
});

test('nobody enters without a session', async () => {
  const address = `http://127.0.0.1:${sandbox.rooms.port}/${wire.pollPath}?${wire.room}=${room.id}`;
  // The device is given, so the token alone is the reason for the refusal.
  const headers = { [wire.token]: 'made up', [wire.device]: 'test' };
  const answer = await fetch(address, { headers });
  expect(await answer.json()).not.toHaveProperty(wire.data);
  expect(room.audience.has(me)).toBe(false);
});

test('gifts decide a contest of two hosts, which late visitors see too', async () => {
  const { rooms } = sandbox.world;
  const other = rooms.all[1]!;
  guest.coins = 1_000_000;
  // Has to come before the contest begins, so that its timers run on the fake clock.
  vi.useFakeTimers({ now: Date.now(), toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  sandbox.rooms.contests.begin(room, other, 10);
  vi.advanceTimersByTime(4000);
  rooms.give(room, guest, rooms.gifts[2]!, 2);
  const told = () => readRoomCallSnapshot(sandbox.rooms.contests.snapshotOf(room));
  expect(told()).toMatchObject({
    peerId: other.host.id,
    tally: { ownScore: rooms.gifts[2]!.price * 2, peerScore: 0, ownGivers: [{ id: guest.id }] },
    result: null,
  });
  // Now 13 seconds in: the contest of 10 seconds is over, but its result still shows. At 15.5
  // seconds, below, it is gone.
  vi.advanceTimersByTime(9000);
  expect(told()?.result).toMatchObject({ outcome: { name: 'won' }, status: { needed: 3 } });
  vi.advanceTimersByTime(2500);
  expect(told()).toBeNull();
  // The clean-up restores the mocks but not the clock.
  vi.useRealTimers();
});
