/*
 * Drives `AppStateStore` against a sandbox service, with a real SQLite database and real files in
 * a temporary folder. `Device` wraps the gateway and the pushes, so that a test can cut the
 * network, lose, delay or change answers, and start the application again over the same storage.
 * Tests change the service's side through `sandbox.world` and the application's side through the
 * store, then poll with `eventually` until both agree. `beforeEach` starts a new sandbox, and the
 * devices register what they open with the shared scope, which is released before the sandbox.
 */
import { readdirSync, statSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { delay } from '#core/delay.ts';
import { Emitter } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { readAppConfig } from '#data/app_config.ts';
import { ChatDatabase, PAGE_ROWS } from '#data/chat/chat_database.ts';
import { CHAT_FILE } from '#data/chat/chat_file.ts';
import type { ConversationRow } from '#data/chat/conversation.ts';
import { MessageBodyKind, parseRouteLink } from '#data/chat/message_body.ts';
import { conversationWire, messageWire } from '#data/chat/wire.ts';
import type { AccountRecord } from '#data/people/account_record.ts';
import { newUserProfile, readUserProfileList, type UserProfile } from '#data/people/user_profile.ts';
import { SqliteDatabases } from '#host/databases.ts';
import { FolderFiles } from '#host/files.ts';
import { type Gateway, GatewayError } from '#net/gateway.ts';
import type { LifecycleState, NetworkKind, StoredFile } from '#platform/platform.ts';
import type { Sandbox } from '#sandbox/sandbox.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import type { Conversation } from '#sandbox/world/chats.ts';
import type { Person } from '#sandbox/world/people.ts';
import { seededRandom } from '#sandbox/world/random.ts';
import { unreachable } from '#testing/fake_gateway.ts';
import { FakePushes } from '#testing/fake_pushes.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { openSandboxGateway } from '#testing/sandbox_gateway.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { accountRequests } from '../wire.ts';
import { AppStateStore } from './app_state_store.ts';
import { type ConversationHolder, NothingSentError } from './conversation_holder.ts';
import type { WindowLocks } from './message_locks.ts';
import { unsentPictureOf } from './unsent_pictures.ts';
import { chatRequests as wire } from './wire.ts';

// Has to be longer than the 10 seconds of `eventually`, so that a failed wait reports the value it
// saw and not just a timeout. Some tests also wait for several real seconds.
vi.setConfig({ testTimeout: 30_000 });

let sandbox: Sandbox;
let scope: Scope;
let me: Person;
let friend: Person;
beforeEach(async () => {
  scope = new Scope();
  sandbox = await startSandbox();
  // Takes the first and the fifth person and skips those between. The tests rely on these two
  // having written to each other already: some of them look at the second to last message.
  [me, , , , friend] = sandbox.world.people.all as [Person, Person, Person, Person, Person];
});
afterEach(async () => {
  // The applications go first, because they still talk to the sandbox while they run.
  scope.release();
  await sandbox.release();
});

/** A person's device. Its network can fail, and its storage outlives the application. */
class Device {
  readonly lifecycle = new ValueHolder<LifecycleState>('resumed');
  readonly telemetry = new RecordedTelemetry();
  /** Requests arrive, but their answers are lost. */
  losesReplies = false;
  /**
   * Drops pushes while requests still work, so a window can fall behind without noticing an error.
   * All windows of the device are affected.
   */
  losesPushes = false;
  /** Delays the answers to a path until the promise resolves. */
  readonly lateAnswers = new Map<string, Promise<unknown>>();
  /** Changes the answers to a path. */
  readonly falseAnswers = new Map<string, (data: unknown) => unknown>();
  /** Requests get no answer while this is true. */
  holdsRequests = false;
  /** The delay of each sent message, in order; the others have none. */
  readonly waysThere: number[] = [];
  private readonly pushes = new FakePushes();
  private readonly restored = new Emitter();
  /**
   * Shared by all windows of the device: this is how one window sees that another is still sending
   * a message.
   */
  private readonly heldLocks = new Set<string>();
  /**
   * Aborted when the first window closes, and replaced by a new one for the next start.
   */
  private window = new AbortController();
  private readonly folder = temporaryFolder();
  private readonly databases: SqliteDatabases;
  readonly files = new FolderFiles(join(this.folder, 'files'));
  /** Uploads a picture. */
  upload = async (_picture: StoredFile) => 'https://pictures.example/1.jpg';
  /**
   * A test can replace this while the application runs, to move the clock of the service.
   */
  serverTime = () => Date.now();
  readonly onGiftReceived = vi.fn();
  private readonly token: string;
  private readonly gateway: Gateway;
  private readonly record = new ValueHolder<AccountRecord | null>(null);
  private isOnline = true;
  private application: AppStateStore | undefined;

  constructor(private readonly person: Person) {
    this.databases = new SqliteDatabases(this.folder);
    scope.own(() => void this.databases.release());
    this.token = sandbox.sessions.open(person);
    this.gateway = openSandboxGateway(scope, sandbox, person, this.token);
    scope.own(
      sandbox.pushes.listen(({ personId, message }) => {
        // The sandbox announces messages for everybody, so those for other people are left out
        // here. A push that is dropped is not repeated later: the application has to fetch that
        // message itself.
        if (this.isOnline && !this.losesPushes && personId === person.id) this.pushes.push(message);
      }),
    );
    scope.own(() => this.stop());
  }

  /** Truncates the chat database once the application has closed it. */
  async damageChats(): Promise<void> {
    this.stop();
    // SQLite removes its write-ahead log when the last connection closes. Its absence shows that
    // the database file is complete and no longer in use, so cutting it in half damages a closed
    // file and not one that is still being written.
    await expect.poll(() => readdirSync(this.folder)).not.toContain(`${CHAT_FILE}-wal`);
    const file = join(this.folder, CHAT_FILE);
    truncateSync(file, statSync(file).size / 2);
  }

  get store(): AppStateStore {
    // The first access starts the application. After `stop`, a bare `device.store` is therefore
    // enough to start it again over the same folder, files and locks.
    this.application ??= this.start(this.window);
    return this.application;
  }

  /** Opens the application in a second window, with the same storage. */
  openWindow(): AppStateStore {
    // The second window has its own controller, so `stop` leaves it running and its locks held.
    const application = this.start(new AbortController());
    scope.own(() => application.release());
    return application;
  }

  /** Closes the first window, which gives its locks back. */
  stop(): void {
    // Aborting gives back the locks of this window, and a `hold` that is still waiting in it then
    // stays pending. The new controller is needed before the next start, because with an aborted
    // one no lock could be taken.
    this.window.abort();
    this.window = new AbortController();
    this.application?.release();
    this.application = undefined;
  }

  comeBack(): void {
    // The state has to leave `resumed` first; otherwise there would be no return for the
    // application to notice.
    this.lifecycle.value = 'hidden';
    this.lifecycle.value = 'resumed';
  }

  goOffline(): void {
    // Nothing is announced. Requests from now on fail before they reach the sandbox, and those
    // under way fail when their answer comes, because the gateway looks at this flag twice.
    this.isOnline = false;
  }

  goOnline(): void {
    // Set before the events below, since whoever hears them may send requests at once. After an
    // offline start the account record is still null, so it is filled in too. The last event says
    // that pushes may have been missed.
    this.isOnline = true;
    this.record.value ??= this.ownRecord();
    this.restored.emit();
    this.pushes.missed.emit();
  }

  private ownRecord(): AccountRecord {
    const { id, aliasId } = this.person;
    return newUserProfile({ id, aliasId }) as AccountRecord;
  }

  private locksOf(window: AbortSignal): WindowLocks {
    const { heldLocks } = this;
    return {
      async hold(name, signal) {
        // Polls until the name is free. Nothing is awaited between the last look and `add`, so two
        // waiting windows cannot both take the same lock.
        while (heldLocks.has(name)) await delay(1);
        if (window.aborted) return new Promise(() => {}); // nothing runs in a closed window
        heldLocks.add(name);
        const release = () => setTimeout(() => heldLocks.delete(name)); // as in a browser, a little later
        // The lock ends with whichever comes first: the signal of the holder or the closing of its
        // window.
        AbortSignal.any([signal, window]).addEventListener('abort', release);
      },
      find: async () => [...heldLocks],
    };
  }

  private start(window: AbortController): AppStateStore {
    const { id } = this.person;
    // An application that starts offline has no account record until `goOnline` supplies one.
    this.record.value = this.isOnline ? this.ownRecord() : null;
    const gateway: Gateway = {
      request: async (call, read) => {
        // The network rules come in the order of a real request: no connection, no answer at all,
        // the way there, the sandbox, the way back. A request that is held stays without an answer
        // even after `holdsRequests` is false again, because its promise has no way to settle.
        if (!this.isOnline) throw unreachable();
        if (this.holdsRequests) return new Promise(() => {});
        // Delays a message before the service has it, so that others can overtake it. Each send
        // takes the next number from the list, and 0 when the list is empty. `lateAnswers`, in
        // contrast, holds back the answer to something that has already arrived.
        if (call.path === wire.sendPath) await delay(this.waysThere.shift() ?? 0);
        const change = this.falseAnswers.get(call.path) ?? ((data) => data);
        // The change is made before the application's own reader runs, so a spoilt answer goes
        // through the same decoding as a real one. A change that throws makes the request fail.
        const answer = await this.gateway.request(call, (data) => read(change(data)));
        // Paths without an entry pass at once. If the promise rejects, the request fails although
        // the service has carried it out, which is how a test loses a single answer at a moment of
        // its choice.
        await this.lateAnswers.get(call.path);
        // The connection is checked again because it may have gone meanwhile. By now the sandbox
        // has handled the request, so the application gets an error for something that has
        // succeeded.
        if (!this.isOnline || this.losesReplies) throw unreachable();
        return answer;
      },
    };
    return new AppStateStore({
      userId: id,
      session: { session: new ValueHolder({ userId: id, token: this.token }) },
      account: { accountRecord: this.record },
      profiles: {
        // No profile is known beforehand. Names therefore come through the gateway below and
        // suffer from the same network faults as everything else.
        findByAlias: () => undefined,
        async fetchUserProfilesByIds(ids) {
          const params = { [accountRequests.aliasIds]: [...ids].join() };
          const call = { kind: 'signed', path: accountRequests.profilesPath, params } as const;
          const found = await gateway.request(call, readUserProfileList);
          return new Map(found.map((profile): [string, UserProfile] => [profile.aliasId!, profile]));
        },
      },
      gateway,
      envelopeKeys: readAppConfig(sandbox.deployment).envelope,
      pushes: this.pushes,
      telemetry: this.telemetry,
      platform: {
        database: this.databases,
        files: this.files,
        lifecycle: { state: this.lifecycle },
        connectivity: { network: new ValueHolder<NetworkKind>('wifi'), restored: this.restored },
      } as never,
      // Looks the function up at each call, so a clock that a test puts in later also applies to
      // an application that is already running. The upload below works in the same way.
      serverTime: () => this.serverTime(),
      uploadPicture: (file) => this.upload(file),
      windowLocks: this.locksOf(window.signal),
      drafts: { content: new Map(), release: () => {} },
      onGiftReceived: this.onGiftReceived,
    });
  }
}

/**
 * The content is no real picture. The tests compare just the size of the file and the width and
 * height that end up in the sent message.
 */
const photo = { file: new File(['a picture'], 'photo.jpg'), width: 4, height: 3 };

const textsOf = ({ history }: ConversationHolder) => history.value.messages.map(({ content }) => content);
/**
 * Undefined for an empty history, despite the type. Tests that may look before the first message
 * is there use `?.` on the result.
 */
const last = ({ history }: ConversationHolder) => history.value.messages.at(-1)!;

/** Waits until the store has the expected value. */
const eventually = <T>(look: () => T) => expect.poll(look, { timeout: 10_000, interval: 5 });

/** Opens the conversation with a peer and waits until it accepts messages. */
async function openChat(store: AppStateStore, peer = friend): Promise<ConversationHolder> {
  const conversation = store.openConversation(peer.aliasId);
  conversation.start();
  await eventually(() => conversation.access.value.availability).toBe('allowed');
  return conversation;
}

/** The host is away when the next delivery state is stored. */
function failNextDeliveryUpdate(): void {
  // The prototype is replaced, so this reaches the databases of stores that are already open. Only
  // the next call fails; those after it use the real method again.
  const update = vi.spyOn(ChatDatabase.prototype, 'updateMessageDelivery');
  onTestFinished(() => update.mockRestore());
  update.mockRejectedValueOnce(new Error('the host is away'));
}

/** The texts of a conversation in the sandbox. */
const textsInWorld = (person: Person, peer: Person) =>
  sandbox.world.chats.conversation(person, peer).messages.map(({ content }) => content);

test('the first start loads every conversation with its unread count', async () => {
  const { store } = new Device(me);
  const { chats } = sandbox.world;
  // The list is expected with the newest conversation first, judged by the time of the last
  // message.
  const latest = ({ messages }: Conversation) => messages.at(-1)!.at.getTime();
  const expected = chats
    .conversationsOf(me)
    .sort((one, other) => latest(other) - latest(one))
    .map((side) => [side.peer.aliasId, chats.unreadCount(side)]);
  const unread = expected.reduce((sum, [, count]) => sum + Number(count), 0);
  // Without this, a sandbox in which nothing is unread would let the comparison of totals pass
  // with 0 on both sides.
  expect(unread).toBeGreaterThan(0);
  await eventually(() => store.conversations.value.map((row) => [row.peerId, row.unreadCount])).toEqual(
    expected,
  );
  expect(store.unreadTotal.value).toBe(unread);
  // Names come with a separate request and may arrive after the rows, so they get a wait of their
  // own.
  await eventually(() => store.conversations.value.every(({ peer }) => peer?.displayName)).toBe(true);

  const [longest] = chats
    .conversationsOf(me)
    .sort((one, other) => other.messages.length - one.messages.length);
  const conversation = store.openConversation(longest!.peer.aliasId);
  conversation.start();
  // Each look also loads an older page, so the polling itself walks back through the history until
  // it equals the one in the sandbox.
  await eventually(async () => {
    await conversation.loadOlderMessages();
    return textsOf(conversation);
  }).toEqual(textsInWorld(me, longest!.peer));
});

test('two people write to each other; messages on screen are marked as read', async () => {
  const mine = new Device(me);
  const theirs = new Device(friend);
  const here = mine.store.openConversation(friend.aliasId);
  here.start();
  await eventually(() => textsOf(here)).toEqual(textsInWorld(me, friend));
  const { chats } = sandbox.world;
  // Clears what the friend had not read before, so that the counts below start at 0.
  chats.markRead(friend, me);
  const unreadThere = () =>
    theirs.store.conversations.value.find(({ peerId }) => peerId === me.aliasId)?.unreadCount;
  const unreadInWorld = () => chats.unreadCount(chats.conversation(friend, me));
  await eventually(unreadThere).toBe(0);

  // The spaces around the text are removed before it is sent. The blank text further down sends
  // nothing at all, which is why the unread count after the third call is 2 and not 3.
  await here.sendText('  在吗  ');
  expect(last(here)).toMatchObject({ content: '在吗', status: { name: 'sent' }, statusTime: null });
  await eventually(unreadThere).toBe(1);
  await here.sendText('   ');
  await here.sendText('今晚去灯会吗');
  await eventually(unreadThere).toBe(2);

  const there = theirs.store.openConversation(me.aliasId);
  there.start();
  // From here on the conversation counts as being on screen, until the returned function is
  // called. New messages are then marked as read on arrival, both in the list and at the service.
  const hide = there.show();
  await eventually(unreadThere).toBe(0);
  await eventually(unreadInWorld).toBe(0);
  expect(last(there).content).toBe('今晚去灯会吗');

  await here.sendText('看到了吗');
  await eventually(() => last(there).content).toBe('看到了吗');
  await eventually(unreadInWorld).toBe(0);
  expect(unreadThere()).toBe(0);
  // The conversation is still shown, but the application is in the background, so the next message
  // has to stay unread until the state is `resumed` again.
  theirs.lifecycle.value = 'hidden';
  await here.sendText('喂');
  await eventually(unreadThere).toBe(1);
  theirs.lifecycle.value = 'resumed';
  await eventually(unreadThere).toBe(0);
  hide();
  await here.sendText('明天见');
  await eventually(unreadThere).toBe(1);
  expect(textsOf(there)).toEqual(textsOf(here));
});

test('offline, everything stored is shown; missed messages arrive afterwards', async () => {
  const device = new Device(me);
  const opened = device.store.openConversation(friend.aliasId);
  opened.start();
  await eventually(() => textsOf(opened)).toEqual(textsInWorld(me, friend));
  // The offline start can show just what was stored. The test therefore waits until the rows have
  // their peers, and last messages that match the entries of the list, before it takes them as the
  // expected value.
  const isComplete = ({ peer, lastMessage, lastEntry }: ConversationRow) =>
    peer !== null && lastMessage?.content === lastEntry?.text;
  await eventually(() => device.store.conversations.value.every(isComplete)).toBe(true);
  const rows = device.store.conversations.value;

  device.stop();
  device.goOffline();
  const { chats } = sandbox.world;
  // Dated two seconds back, so that it sorts before the message sent after the reconnect. Its push
  // is lost, because the device is offline.
  chats.send(friend, me, '你不在', 0, new Date(Date.now() - 2000));
  await eventually(() => device.store.conversations.value).toEqual(rows);
  expect(device.store.findPeer(friend.aliasId)?.displayName).toBe(friend.name);
  const conversation = device.store.openConversation(friend.aliasId);
  conversation.start();
  // Everything but the message that was sent while the device was away.
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend).slice(0, -1));
  // After this offline start nobody has confirmed that the peer takes messages. The text is turned
  // away without becoming a failed message.
  await expect(conversation.sendText('在')).rejects.toThrow(NothingSentError);

  device.goOnline();
  // The push for this message does arrive, but the one before it was missed. Both must show, so
  // the gap has to be loaded from the service.
  chats.send(friend, me, '现在呢');
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));
  await eventually(() => conversation.access.value.availability).toBe('allowed');
});

test('an open chat loads what is missing once the service answers again, although the network was never away', async () => {
  const device = new Device(me);
  await device.store.syncConversations();
  // Only this path fails. The device stays online and emits neither `restored` nor `missed`, so
  // after the recovery the application has to try again by itself.
  device.falseAnswers.set(wire.messagesPath, () => {
    throw unreachable();
  });
  const conversation = device.store.openConversation(friend.aliasId);
  conversation.start();
  await eventually(() => conversation.history.value.error).toEqual(unreachable());
  device.falseAnswers.clear();
  await eventually(() => conversation.history.value.error).toBeNull();
  expect(textsOf(conversation)).toEqual(textsInWorld(me, friend));
});

test('in a known chat, the person can write before names and pictures have loaded', async () => {
  const device = new Device(me);
  const isKnown = ({ peerId, peer }: ConversationRow) => peerId === friend.aliasId && peer !== null;
  // The first run has to store the profile of the peer, because the second one does not get it
  // from the service.
  await eventually(() => device.store.conversations.value.some(isKnown)).toBe(true);
  device.stop();
  // Profiles get no answer from here on. `openChat` can then finish only if the access to a known
  // chat does not depend on them.
  device.lateAnswers.set(accountRequests.profilesPath, new Promise(() => {}));
  await eventually(() => device.store.conversations.value.some(isKnown)).toBe(true);
  await openChat(device.store);
});

test('messages read offline are reported as read once the network is back', async () => {
  const device = new Device(me);
  const { chats } = sandbox.world;
  chats.send(friend, me, '看到了吗');
  const conversation = device.store.openConversation(friend.aliasId);
  conversation.start();
  await eventually(() => last(conversation)?.content).toBe('看到了吗');
  device.goOffline();
  const hide = conversation.show();
  // The count in the list falls at once from local data, although the report to the service cannot
  // be sent yet.
  await eventually(() => device.store.conversations.value[0]?.unreadCount).toBe(0);
  device.goOnline();
  const unread = () => chats.unreadCount(chats.conversation(me, friend));
  await eventually(unread).toBe(0);

  hide();
  chats.send(friend, me, '还在吗');
  await eventually(() => last(conversation)?.content).toBe('还在吗');
  device.goOffline();
  // Shows the conversation and hides it again immediately: a short look is enough to read it.
  conversation.show()();
  conversation.release(); // back to the list
  await eventually(() => device.store.conversations.value[0]?.unreadCount).toBe(0);
  // The service still counts the message as unread. The report has to survive the closed
  // conversation and the restart below, and goes out when the application starts with a
  // connection.
  expect(unread()).toBe(1);
  device.stop();
  device.goOnline();
  device.store; // restarts
  await eventually(unread).toBe(0);
});

test('a service that does not tell what was read gets only the failed reports again', async () => {
  const device = new Device(me);
  // Takes the read position out of the answer. The application then cannot tell from the list
  // whether a report has arrived, and has to remember which ones failed.
  device.falseAnswers.set(wire.conversationsPath, (data) => {
    const items = (data as Record<string, object[]>)[wire.items]!;
    return { [wire.items]: items.map((item) => ({ ...item, [conversationWire.readUpTo]: undefined })) };
  });
  const { store } = device;
  const { chats } = sandbox.world;
  const reports = () => sandbox.switches.count(wire.readPath);
  const conversation = store.openConversation(friend.aliasId);
  chats.send(friend, me, '看到了吗');
  conversation.start();
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));
  await eventually(() => conversation.history.value.loading).toBe(false);
  device.goOffline();
  conversation.show()();
  conversation.release();
  await eventually(() => store.conversations.value[0]?.unreadCount).toBe(0);
  // The attempt made offline does not count here, because the device's gateway stops it before the
  // sandbox sees it.
  expect(reports()).toBe(0);
  device.goOnline();
  await eventually(() => chats.unreadCount(chats.conversation(me, friend))).toBe(0);
  // Further syncs must not repeat a report that has succeeded. The short delay gives a superfluous
  // one time to arrive before the count is checked.
  for (let count = 0; count < 3; count++) await store.syncConversations();
  await delay(50);
  expect(reports()).toBe(1);
});

test.each([{}, { [wire.items]: '' }])(
  'the answer %j shows as an error until the messages arrive',
  async (answer) => {
    const device = new Device(me);
    device.falseAnswers.set(wire.messagesPath, () => answer);
    await device.store.syncConversations();
    const conversation = device.store.openConversation(friend.aliasId);
    conversation.start();
    // Both answers lack a usable list. Since the conversation has messages, this must show as an
    // error and not as an empty chat.
    await eventually(() => conversation.history.value.error).toBeInstanceOf(GatewayError);
    device.falseAnswers.clear();
    conversation.start();
    await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));
    await eventually(() => conversation.history.value.error).toBeNull();
  },
);

test('a first chat opens without an error when the answer has no list of messages', async () => {
  const device = new Device(me);
  const { people, chats } = sandbox.world;
  // Somebody without a single message. Here the same kind of answer that is an error in a chat
  // with messages just means that there are none.
  const stranger = people.all.find((one) => chats.conversation(me, one).messages.length === 0)!;
  device.falseAnswers.set(wire.messagesPath, () => ({}));
  await device.store.syncConversations();
  const conversation = device.store.openConversation(stranger.aliasId);
  await conversation.refresh();
  expect(conversation.history.value).toMatchObject({ loading: false, error: null });
});

test('an unreadable message is loaded again at the next start, and no more after that', async () => {
  const all = textsInWorld(me, friend);
  const spoilt = sandbox.world.chats.conversation(me, friend).messages.at(-2)!;
  let loads = 0;
  // Replaces the chosen message by null in the pages that contain it and counts those pages.
  // `with` makes a copy, so the sandbox's own list stays intact.
  const spoil = (data: unknown) => {
    const items = (data as Record<string, Record<string, unknown>[]>)[wire.items]!;
    const at = items.findIndex((item) => item[messageWire.id] === spoilt.id);
    if (at < 0) return data;
    loads++;
    return { [wire.items]: items.with(at, null!) };
  };
  const textsAtNextStart = async (device: Device) => {
    device.stop();
    // This request follows the loading of the conversation, so a higher count shows that the texts
    // returned below are the final ones of this start, even when a message is lacking.
    const checks = sandbox.switches.count(wire.removedPath); // made once the conversation is loaded
    const conversation = device.store.openConversation(friend.aliasId);
    conversation.start();
    await eventually(() => sandbox.switches.count(wire.removedPath)).toBeGreaterThan(checks);
    return textsOf(conversation);
  };
  // The first device gets a correct answer at its second start, while the other one keeps getting
  // the spoilt one.
  const [one, other] = [new Device(me), new Device(me)];
  for (const { falseAnswers } of [one, other]) falseAnswers.set(wire.messagesPath, spoil);
  // `toSpliced(-2, 1)` leaves out the second to last message, the one that was made unreadable;
  // its neighbours must still show.
  expect(await textsAtNextStart(one)).toEqual(all.toSpliced(-2, 1));
  one.falseAnswers.clear();
  expect(await textsAtNextStart(one)).toEqual(all);

  loads = 0;
  for (let start = 0; start < 4; start++) {
    expect(await textsAtNextStart(other)).toEqual(all.toSpliced(-2, 1));
  }
  // Of the four starts, the first loads the spoilt message and the second tries it once more. The
  // last two no longer ask for it, so an unreadable message does not cost a request at each start.
  expect(loads).toBe(2);
});

test('whoever returns to a window sees what another one has loaded, in the list and in the chat', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));
  conversation.release();
  device.losesPushes = true; // as in a window that the browser has frozen
  sandbox.world.chats.send(friend, me, '在另一个窗口');
  // Both windows use the same database. The second one loads the message and stores it there; the
  // first learns of it only when it looks again.
  const other = device.openWindow();
  const isStored = ({ lastMessage }: ConversationRow) => lastMessage?.content === '在另一个窗口';
  await eventually(() => other.conversations.value.some(isStored)).toBe(true);

  device.comeBack();
  await eventually(() => device.store.conversations.value.some(isStored)).toBe(true);
  // Opening a conversation that was closed shortly before gives back the same holder, so the older
  // variable can be used for the check below.
  device.store.openConversation(friend.aliasId).start();
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));
});

test.each([
  ['when the person returns to it', (device: Device) => device.comeBack()],
  ['when its pushes come again', (device: Device) => device.goOnline()],
])('an open chat shows all that another window has loaded meanwhile, %s', async (_, returns) => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));
  device.losesPushes = true;
  // Five more than one page holds. A window that read just the latest page again would keep a gap
  // between its old messages and the new ones.
  for (let at = 0; at < PAGE_ROWS + 5; at++) sandbox.world.chats.send(friend, me, `第${at}句`);
  const other = await openChat(device.openWindow());
  await eventually(() => textsOf(other).at(-1)).toBe(`第${PAGE_ROWS + 4}句`);
  returns(device);
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));
});

test('a message before a pushed one that never arrived is fetched', async () => {
  const device = new Device(me);
  const { store } = device;
  await eventually(() => store.conversations.value.length).toBeGreaterThan(0);
  const { chats } = sandbox.world;
  const stranger = sandbox.world.people.all[30]!;
  device.losesPushes = true;
  // Its push is lost, while the one for the next message arrives. The earlier date keeps the two
  // in order, and the unread count of 2 shows that the fetched message counts too.
  chats.send(stranger, me, '第一句', 0, new Date(Date.now() - 2000));
  device.losesPushes = false;
  chats.send(stranger, me, '第二句');
  const conversation = store.openConversation(stranger.aliasId);
  conversation.start();
  await eventually(() => textsOf(conversation)).toEqual(['第一句', '第二句']);
  const first = () => store.conversations.value[0];
  await eventually(first).toMatchObject({ peerId: stranger.aliasId, unreadCount: 2 });
});

test('a failed message can be sent again, and arrives once', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  // Counts at the service, on the friend's side: a retry must not deliver the text twice.
  const arrivedTimes = (text: string) => textsInWorld(friend, me).filter((one) => one === text).length;

  device.goOffline();
  await expect(conversation.sendText('没有网络')).rejects.toThrow(unreachable());
  const failed = last(conversation);
  expect(failed).toMatchObject({ status: { name: 'failed' }, statusNote: unreachable().message });
  await expect(conversation.resendFailedMessage(failed)).rejects.toThrow(unreachable());
  // The very same object: a retry that fails offline leaves the message and its place untouched.
  expect(last(conversation)).toBe(failed);
  device.goOnline();
  const aMinuteLater = Date.now() + 60_000;
  sandbox.world.chats.send(friend, me, '你在吗');
  await eventually(() => last(conversation).content).toBe('你在吗');
  // Moves the service's clock ahead by a minute. The retry then gets a later time than the
  // friend's message and stands last, under the key it had before.
  device.serverTime = () => aMinuteLater;
  await conversation.resendFailedMessage(failed);
  expect(last(conversation)).toMatchObject({ status: { name: 'sent' }, messageKey: failed.messageKey });
  // The variable still holds the old, failed state. Sending it again must notice that the message
  // has gone out meanwhile, so the count stays at 1.
  await conversation.resendFailedMessage(failed);
  expect(arrivedTimes('没有网络')).toBe(1);

  // The service receives the text but the application sees an error. It cannot know whether the
  // message arrived, so the retry has to end as `sent` without a second copy on either side.
  device.losesReplies = true;
  await expect(conversation.sendText('答复丢了')).rejects.toThrow(unreachable());
  const unsure = last(conversation);
  expect(unsure.status.name).toBe('failed');
  device.losesReplies = false;
  await conversation.resendFailedMessage(unsure);
  expect(last(conversation)).toMatchObject({ status: { name: 'sent' }, messageKey: unsure.messageKey });
  expect([
    arrivedTimes('答复丢了'),
    textsOf(conversation).filter((text) => text === '答复丢了').length,
  ]).toEqual([1, 1]);
});

test('a message that arrived is not sent again, even when its failure could not be stored because the host was away', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  // The screen will say `failed` while the database still says `sending`. The retry has to cope
  // with the two being different.
  failNextDeliveryUpdate();
  device.losesReplies = true;
  await expect(conversation.sendText('到家了')).rejects.toThrow(unreachable());
  const unsure = last(conversation);
  expect(unsure.status.name).toBe('failed');
  device.losesReplies = false;
  await conversation.resendFailedMessage(unsure);
  expect(last(conversation)).toMatchObject({ messageKey: unsure.messageKey, status: { name: 'sent' } });
  expect(textsInWorld(friend, me).filter((text) => text === '到家了')).toHaveLength(1);
});

test('a failure that could not be stored is stored once the host is back', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  failNextDeliveryUpdate();
  sandbox.switches.refuse(wire.sendPath, 500, '稍后再试');
  await expect(conversation.sendText('在路上')).rejects.toThrow('稍后再试');
  const stored = () => device.store.conversations.value[0]?.lastMessage;
  // The list reads the state from the database, where the failure is not stored yet, so it shows
  // `sending` although the sender has already been told of the refusal.
  void device.store.syncConversations(); // somebody looks at the list
  await eventually(() => stored()?.status.name).toBe('sending');
  // The device was not offline: what matters here are the events, which make the application try
  // to store the failure again.
  device.goOnline();
  await eventually(() => stored()).toMatchObject({ content: '在路上', status: { name: 'failed' } });
});

test('a message shows at once, also while the host is away', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  await conversation.sendText('一');
  // Taken before the spy replaces it, so that the replacement can call the real method later. It
  // is written as a `function` because the database arrives as `this`.
  const { storeChatMessages } = ChatDatabase.prototype;
  const storing = vi.spyOn(ChatDatabase.prototype, 'storeChatMessages');
  onTestFinished(() => storing.mockRestore());
  let comeBack = () => {};
  const back = new Promise<void>((resolve) => (comeBack = resolve));
  storing.mockImplementationOnce(async function (this: ChatDatabase, messages) {
    await back;
    return storeChatMessages.call(this, messages);
  });
  const sent = conversation.sendText('二');
  // Checked without waiting after the call, while the storing is still held back: the message must
  // not depend on the database to appear.
  expect(last(conversation)).toMatchObject({ content: '二', status: { name: 'sending' } });
  comeBack();
  await sent;
  expect(textsOf(conversation).slice(-2)).toEqual(['一', '二']);
});

test('a message that is sent again while the chat refreshes does not fall back to `failed`', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  sandbox.switches.refuse(wire.sendPath, 500, '稍后再试');
  await expect(conversation.sendText('在路上')).rejects.toThrow('稍后再试');
  sandbox.switches.reset();
  const { loadMessagePage } = ChatDatabase.prototype;
  const reading = vi.spyOn(ChatDatabase.prototype, 'loadMessagePage');
  onTestFinished(() => reading.mockRestore());
  const resent = new Promise<void>((resolve) => {
    // Makes the unlucky order certain. The refresh reads the page while the message is still
    // `failed`, and the retry begins before that page is handed over. If the refresh simply showed
    // what it had read, it would put the old state back over the new one.
    reading.mockImplementationOnce(async function (this: ChatDatabase, ...page) {
      const read = await loadMessagePage.apply(this, page);
      // Keeps the refresh busy for another 50 ms, so that it overlaps with the retry.
      device.lateAnswers.set(wire.messagesPath, delay(50));
      void conversation.resendFailedMessage(last(conversation)).then(resolve);
      return read;
    });
  });
  await conversation.refresh();
  await resent;
  expect(last(conversation)).toMatchObject({ content: '在路上', status: { name: 'sent' } });
});

test('a text restored to the input is not also kept as a message, even if the host had stored it', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  const latest = () => device.store.conversations.value[0]?.lastMessage?.content;
  await eventually(latest).toBeDefined();
  const before = latest();
  const { storeChatMessages } = ChatDatabase.prototype;
  const storing = vi.spyOn(ChatDatabase.prototype, 'storeChatMessages');
  onTestFinished(() => storing.mockRestore());
  // The message is stored, yet the call fails, as when the connection to the host breaks after the
  // work is done. The person gets the text back, so the stored copy has to go.
  storing.mockImplementationOnce(async function (this: ChatDatabase, messages) {
    await storeChatMessages.call(this, messages);
    throw new Error('the host is away');
  });
  const forgetting = vi.spyOn(ChatDatabase.prototype, 'deleteUnsentMessage');
  onTestFinished(() => forgetting.mockRestore());
  // The first attempt to remove the copy fails as well. The refresh below must try a second time,
  // hence the two expected calls.
  forgetting.mockRejectedValueOnce(new Error('the host is away'));
  await expect(conversation.sendText('等一下')).rejects.toThrow(NothingSentError);
  expect(textsOf(conversation)).not.toContain('等一下');
  await conversation.refresh();
  await eventually(() => forgetting.mock.calls.length).toBe(2);
  await eventually(() => textsOf(conversation)).not.toContain('等一下');
  await device.store.syncConversations();
  // The list must also be back at the message from before, and not show the text that was
  // withdrawn.
  expect(latest()).toBe(before);
});

test('the same text from another device is another message: a refused one can be sent again', async () => {
  const device = new Device(me);
  const { chats } = sandbox.world;
  // Written by the same person, but not through this store. It has the same text as the one sent
  // below, so text and sender alone cannot tell the two apart.
  chats.send(me, friend, '好的');
  const conversation = device.store.openConversation(friend.aliasId);
  conversation.start();
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));
  await eventually(() => conversation.access.value.availability).toBe('allowed');
  sandbox.switches.refuse(wire.sendPath, 500, '稍后再试');
  const refused = expect(conversation.sendText('好的')).rejects.toThrow('稍后再试');
  // Both show while the second is under way. If the load took the first for the answer to the
  // second, the refused message would wrongly count as sent.
  await eventually(() => textsOf(conversation).slice(-2)).toEqual(['好的', '好的']);
  await refused;
  chats.send(friend, me, '什么好的'); // triggers a load
  await eventually(() => last(conversation).content).toBe('什么好的');
  const failed = conversation.history.value.messages.at(-2)!;
  expect(failed).toMatchObject({ content: '好的', status: { name: 'failed' } });
  sandbox.switches.reset();
  await conversation.resendFailedMessage(failed);
  // One from the other device and one from the retry.
  expect(textsInWorld(friend, me).filter((text) => text === '好的')).toHaveLength(2);
  await eventually(() => textsOf(conversation).filter((text) => text === '好的')).toHaveLength(2);
});

test('a damaged chat database is loaded again from the service, with a notice to the person', async () => {
  const device = new Device(me);
  const conversations = sandbox.world.chats.conversationsOf(me);
  const inWorld = conversations.map(({ peer, messages }) => [peer.aliasId, messages.at(-1)!.content]);
  const here = () =>
    device.store.conversations.value.map(({ peerId, lastMessage }) => [peerId, lastMessage?.content]);
  // `sort` changes `inWorld` itself, so the comparison after the damage can use it without sorting
  // again.
  await eventually(() => here().sort()).toEqual(inWorld.sort());
  expect(device.store.notice.value).toBeNull();

  await device.damageChats();
  await eventually(() => here().sort()).toEqual(inWorld);
  // The notice is null before the damage. Afterwards the person is told, even though the content
  // has come back from the service.
  expect(device.store.notice.value).toContain('损坏');
  const conversation = device.store.openConversation(friend.aliasId);
  conversation.start();
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));
});

test('a message with a far too large id hides no later ones', async () => {
  const device = new Device(me);
  const { chats } = sandbox.world;
  chats.markRead(me, friend);
  // The first message is sent normally. Its copy with the largest safe integer as id is put
  // straight into the sandbox's list, so it comes without a push and has to be loaded.
  const wrong = { ...chats.send(friend, me, '在线'), id: Number.MAX_SAFE_INTEGER, content: '太大' };
  chats.conversation(me, friend).messages.push(wrong);
  const before = device.store.openConversation(friend.aliasId);
  before.start();
  const hide = before.show();
  await eventually(() => textsOf(before)).toContain('太大');
  await eventually(() => device.store.conversations.value[0]?.unreadCount).toBe(0);
  hide();
  device.stop();
  // Their ids are far below the wrong one. An application that asked only for messages after the
  // highest known id, or counted what is unread from there, would find none of the three.
  const missed = ['离线1', '离线2', '离线3'];
  for (const text of missed) chats.send(friend, me, text);

  const unread = () =>
    device.store.conversations.value.find(({ peerId }) => peerId === friend.aliasId)?.unreadCount;
  await eventually(unread).toBe(3);
  const after = device.store.openConversation(friend.aliasId);
  after.start();
  await eventually(() => textsOf(after)).toEqual(expect.arrayContaining(missed));
});

test('a message with a far too early time hides no older ones', async () => {
  const device = new Device(me);
  const { chats } = sandbox.world;
  const { peer, messages } = chats.conversationsOf(me).find((one) => one.messages.length > PAGE_ROWS)!;
  const isStored = ({ peerId, lastMessage }: ConversationRow) =>
    peerId === peer.aliasId && lastMessage?.serverId === messages.at(-1)!.id;
  await eventually(() => device.store.conversations.value.some(isStored)).toBe(true);
  device.stop();

  const conversation = device.store.openConversation(peer.aliasId);
  conversation.start();
  // One page is on screen and older messages remain to be loaded.
  await eventually(() => textsOf(conversation).length).toBe(PAGE_ROWS);
  // The time is the start of 1970, so the message sorts before the whole history. If
  // `loadOlderMessages` went on from the earliest message on screen, it would ask for what came
  // before 1970 and miss the real older ones.
  chats.send(peer, me, '很久以前', 0, new Date(0));
  await eventually(() => textsOf(conversation)[0]).toBe('很久以前');
  await conversation.loadOlderMessages();
  expect(textsOf(conversation)).toHaveLength(messages.length);
});

test('a message whose answer was lost becomes `sent`, even if it came back from the service before that', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  let lose = (_: Error) => {};
  const answer = new Promise((_, reject) => {
    lose = reject;
  });
  // The service gets the message, but its answer waits until the test calls `lose`. In between,
  // the friend's reply makes the application load the conversation, and that brings its own text
  // back from the service.
  device.lateAnswers.set(wire.sendPath, answer);
  // Collects how often the text was on screen at each change. A set keeps the order of first
  // appearance, so 0 and then 1 is expected; a 2 would mean that the sent and the loaded copy were
  // shown side by side.
  const shownTimes = new Set<number>();
  const stop = conversation.history.subscribe(() => {
    shownTimes.add(textsOf(conversation).filter((text) => text === '到了吗').length);
  });
  const sending = conversation.sendText('到了吗');
  await eventually(() => textsInWorld(friend, me).at(-1)).toBe('到了吗');
  sandbox.world.chats.send(friend, me, '到了');
  await eventually(() => last(conversation).content).toBe('到了');
  lose(unreachable());
  await expect(sending).rejects.toThrow(unreachable());
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));
  await eventually(() => conversation.history.value.messages.at(-2)?.status.name).toBe('sent');
  stop();
  expect([...shownTimes]).toEqual([0, 1]); // never shown twice, though stored twice
});

test('a picture shows at once, and a retry continues from the failed step', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  const { upload } = device;
  device.upload = async () => {
    throw new Error('没有传上去');
  };
  await expect(conversation.sendPicture(photo)).rejects.toThrow('没有传上去');
  const failed = last(conversation);
  expect(failed).toMatchObject({ status: { name: 'failed' }, statusNote: '没有传上去' });
  // The device keeps its own copy of the picture, so that a retry works after a restart, when the
  // original file object is gone.
  const { folder, path } = unsentPictureOf(failed)!;
  expect(await device.files.size(folder, path)).toBe(photo.file.size);
  device.stop();

  const after = device.store.openConversation(friend.aliasId);
  after.start();
  await eventually(() => last(after)?.messageKey).toBe(failed.messageKey);
  device.upload = upload;
  // This time the upload succeeds and the sending is refused once. The retry after that needs no
  // new upload, just the sending.
  sandbox.switches.refuse(wire.sendPath, 500, '稍后再试', 1);
  await expect(after.resendFailedMessage(last(after))).rejects.toThrow('稍后再试');
  await after.resendFailedMessage(last(after));
  expect(last(after).status.name).toBe('sent');
  expect(JSON.parse(textsInWorld(friend, me).at(-1)!)).toEqual({
    width: 4,
    height: 3,
    imageUrl: 'https://pictures.example/1.jpg',
  });
  // The sent message no longer refers to a file on the device. The file itself is gone after the
  // next start at the latest.
  expect(unsentPictureOf(last(after))).toBeNull();
  device.stop();
  device.store; // restarts
  await eventually(() => device.files.size(folder, path)).toBeNull();
});

test('the device keeps a picture only until it is uploaded, or its conversation deleted', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  const kept = () => device.files.list('documents', `unsent_pictures/${me.id}`);
  // Here the upload works and just the sending fails. The picture has its address by then, so the
  // copy on the device is no longer needed although the message has failed.
  sandbox.switches.refuse(wire.sendPath, 500, '稍后再试');
  await expect(conversation.sendPicture(photo)).rejects.toThrow('稍后再试');
  await eventually(kept).toEqual([]);
  device.upload = async () => {
    throw new Error('没有传上去');
  };
  await expect(conversation.sendPicture(photo)).rejects.toThrow('没有传上去');
  // After a failed upload the copy is still needed for a retry; it goes with the conversation.
  expect(await kept()).toHaveLength(1);
  await device.store.deleteConversation(friend.aliasId);
  await eventually(kept).toEqual([]);
});

test('messages that were being sent when the application closed are marked as failed, and can be sent again', async () => {
  const device = new Device(me);
  const before = await openChat(device.store);
  const other = await openChat(device.openWindow());
  // The request stays without an answer, so the message is still `sending` when the window closes.
  device.holdsRequests = true;
  before.sendText('马上到').catch(() => {});
  await eventually(() => last(before)?.status.name).toBe('sending');
  // Closing the window gives back its lock on the message. That is how the other window, and the
  // next start, can tell an interrupted message from one that is still being sent.
  device.stop();
  device.holdsRequests = false;
  device.comeBack();
  await eventually(() => last(other)).toMatchObject({ content: '马上到', status: { name: 'failed' } });

  const after = device.store.openConversation(friend.aliasId);
  after.start();
  await eventually(() => last(after)).toMatchObject({ content: '马上到', status: { name: 'failed' } });
  await after.resendFailedMessage(last(after));
  expect(last(after).status.name).toBe('sent');
  expect(textsInWorld(friend, me).at(-1)).toBe('马上到');
});

test('after an interruption the list of conversations knows that the message has failed, also offline', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  device.holdsRequests = true;
  conversation.sendText('马上到').catch(() => {});
  // Looks at the row of the list and not at an open conversation, because the state must be right
  // there too.
  const latest = () => {
    const { content, status } = device.store.conversations.value[0]?.lastMessage ?? {};
    return [content, status?.name];
  };
  await eventually(latest).toEqual(['马上到', 'sending']);
  device.stop();
  device.goOffline();
  await delay(50); // the browser needs a moment to give back the window's locks
  await eventually(latest).toEqual(['马上到', 'failed']);
});

test('when the peer takes no messages, one being sent is blocked and a later one is not shown, until the peer writes', async () => {
  const { store } = new Device(me);
  const conversation = await openChat(store);
  // The friend blocks after the chat was opened, so the application still takes messages to be
  // allowed. It learns otherwise from the answer, and the text stays on screen as `blocked`.
  sandbox.world.people.block(friend, me);
  await expect(conversation.sendText('？')).rejects.toThrow('拒收');
  expect(last(conversation)).toMatchObject({
    content: '？',
    status: { name: 'blocked' },
    statusNote: '对方拒收了你的消息',
  });

  // A new device asks for the access when it opens the chat, so it knows of the refusal before
  // anything is sent. The text is then rejected without appearing in the history.
  const again = new Device(me).store.openConversation(friend.aliasId);
  again.start();
  await eventually(() => again.access.value).toEqual({
    availability: 'refused',
    message: '对方设置了不接收你的消息',
    leastCoins: null,
    error: null,
  });
  await expect(again.sendText('？？')).rejects.toThrow(NothingSentError);
  expect(textsOf(again)).not.toContain('？？');

  sandbox.world.people.unblock(friend, me);
  // A message from the peer is what makes the application open the chat again without being
  // restarted.
  sandbox.world.chats.send(friend, me, '刚才手滑了');
  await eventually(() => again.access.value.availability).toBe('allowed');
});

test('a gift given in another window opens the chat here too', async () => {
  const { store } = new Device(me);
  const { chats, people } = sandbox.world;
  const peer = people.all.find((one) => chats.waitsForGift(me, one))!;
  const conversation = store.openConversation(peer.aliasId);
  conversation.start();
  await eventually(() => conversation.access.value.availability).toBe('refused');
  // Sent at the service and not through this store, as another window would do it. The waiting
  // chat must take notice and allow messages.
  chats.send(me, peer, '{}', MessageBodyKind.gift.code);
  await eventually(() => conversation.access.value.availability).toBe('allowed');
});

test('removed messages and deleted conversations disappear', async () => {
  const { store } = new Device(me);
  const { chats } = sandbox.world;
  const wrong = chats.send(friend, me, '加我看照片 www');
  chats.send(friend, me, '刚才不是我');
  const conversation = store.openConversation(friend.aliasId);
  conversation.start();
  await eventually(() => textsOf(conversation)).toContain('刚才不是我');
  chats.remove(wrong);
  // Starting an open conversation again makes it look for messages that were taken back.
  conversation.start();
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));

  const draft = () => store.draftOf(friend.aliasId);
  draft().value = '你是';
  expect(draft().value).toBe('你是');
  await store.deleteConversation(friend.aliasId);
  expect([textsOf(conversation), draft().value]).toEqual([[], '']);
  expect(store.conversations.value.map(({ peerId }) => peerId)).not.toContain(friend.aliasId);
  // Deleting empties the person's own side. The peer keeps the messages, and a later one begins a
  // new history without the old ones.
  expect([textsInWorld(me, friend).length, textsInWorld(friend, me).length > 0]).toEqual([0, true]);
  chats.send(friend, me, '还在吗');
  await eventually(() => textsOf(conversation)).toEqual(['还在吗']);
});

test('a sync drops a message that was taken back, from the list and from a conversation opened before', async () => {
  const { store } = new Device(me);
  const { chats } = sandbox.world;
  chats.send(friend, me, '刚才不是我');
  const wrong = chats.send(friend, me, '加我看照片 www');
  const conversation = store.openConversation(friend.aliasId);
  conversation.start();
  await eventually(() => textsOf(conversation)).toContain('加我看照片 www');
  await eventually(() => sandbox.switches.count(wire.removedPath)).toBe(1); // opening it looks for them too
  conversation.release();
  const stored = () => store.conversations.value.find(({ peerId }) => peerId === friend.aliasId)?.lastMessage;
  await eventually(() => stored()?.content).toBe('加我看照片 www');
  // Finishes a sync before the message is taken back. Otherwise the next call could join one that
  // had already asked the service, and would miss the removal.
  await store.syncConversations(); // a running sync would be shared
  chats.remove(wrong);
  await store.syncConversations();
  await eventually(() => stored()?.content).toBe('刚才不是我');
  await eventually(() => textsOf(conversation)).toEqual(textsInWorld(me, friend));

  // With this person the removed message is the sole one, so the conversation itself has to leave
  // the list and not stay as an empty row.
  const stranger = sandbox.world.people.all.find((one) => chats.conversation(me, one).messages.length === 0)!;
  const listed = () => store.conversations.value.some(({ peerId }) => peerId === stranger.aliasId);
  const only = chats.send(stranger, me, '加我看照片 www');
  await eventually(listed).toBe(true);
  await store.syncConversations();
  chats.remove(only);
  await store.syncConversations();
  await eventually(listed).toBe(false);
});

test.each(['this window', 'another window'])(
  'a conversation that %s has deleted during a sync does not come back with its answer',
  async (where) => {
    const device = new Device(me);
    const { store } = device;
    const deleting = where === 'this window' ? store : device.openWindow();
    for (const window of [store, deleting]) {
      await eventually(() => window.conversations.value.length).toBeGreaterThan(0);
      await window.syncConversations();
    }
    // The number of list requests so far. One more shows that the service has been asked before
    // the deletion, so its answer still contains the conversation.
    const asked = sandbox.switches.count(wire.conversationsPath);
    let arrive = () => {};
    const answer = new Promise<void>((resolve) => {
      arrive = resolve;
    });
    device.lateAnswers.set(wire.conversationsPath, answer);
    const syncing = store.syncConversations();
    await eventually(() => sandbox.switches.count(wire.conversationsPath)).toBe(asked + 1);
    // The deletion falls between the request and its answer. The outdated answer must not put the
    // conversation back, whichever window has deleted it.
    await deleting.deleteConversation(friend.aliasId);
    arrive();
    await syncing;
    expect(store.conversations.value.map(({ peerId }) => peerId)).not.toContain(friend.aliasId);
  },
);

test('messages that one window was loading do not bring back a conversation that another one has deleted', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  const other = device.openWindow();
  await other.syncConversations();
  device.losesPushes = true;
  sandbox.world.chats.send(friend, me, '落在路上');
  let arrive = () => {};
  const answer = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  device.lateAnswers.set(wire.messagesPath, answer);
  // Resolves when the answer with the new text has been read from the sandbox. `lateAnswers` still
  // holds it back at that point, so the deletion below happens while the message is on its way to
  // the first window.
  const read = new Promise<void>((resolve) => {
    device.falseAnswers.set(wire.messagesPath, (data) => {
      if (JSON.stringify(data).includes('落在路上')) resolve();
      return data;
    });
  });
  const loading = conversation.refresh();
  await read;
  await other.deleteConversation(friend.aliasId);
  arrive();
  await loading;
  expect(textsOf(conversation)).toEqual([]);
  device.comeBack();
  // Gives a conversation that wrongly came back time to show before the list is checked.
  await delay(50);
  expect(other.conversations.value.map(({ peerId }) => peerId)).not.toContain(friend.aliasId);
});

/** A conversation with a picture whose upload ends when `arrive` is called. */
async function sendSlowPicture(device: Device) {
  const conversation = await openChat(device.store);
  let arrive = () => {};
  // `arrive` gets its real function only when the upload begins. The returned object therefore
  // calls it through an arrow that reads the variable late; returning the variable itself could
  // hand out the empty function.
  device.upload = () =>
    new Promise((resolve) => {
      arrive = () => resolve('https://pictures.example/1.jpg');
    });
  const sending = conversation.sendPicture(photo);
  await eventually(() => last(conversation).kind).toBe(MessageBodyKind.picture.code);
  return { conversation, sending, arrive: () => arrive() };
}

test.each([0, 1000])(
  'none waits for a picture whose upload ends %i ms later; both people see the same order',
  async (uploadMs) => {
    const device = new Device(me);
    const there = await openChat(new Device(friend).store, me);
    const { conversation, sending, arrive } = await sendSlowPicture(device);
    await delay(1000 - (Date.now() % 1000)); // times are whole seconds
    // The picture is still uploading, so this delay applies to the first text. The second one is
    // sent right behind it and must not overtake it.
    device.waysThere.push(50);
    // The position of the picture, the last message so far. The orders below begin there, with the
    // sign 图 in place of the picture's content.
    const before = textsOf(conversation).length - 1;
    const orders = new Set<string>();
    const stop = conversation.history.subscribe(({ messages }) =>
      orders.add(
        messages
          .slice(before)
          .map(({ kind, content }) => (kind === 0 ? content : '图'))
          .join(''),
      ),
    );
    await Promise.all([conversation.sendText('好看吗'), conversation.sendText('喂')]);
    stop();
    // Each text moves in front of the waiting picture at once, because it will reach the peer
    // earlier. After that nothing changes places.
    expect([...orders], 'nothing changes places').toEqual(['图', '好看吗图', '好看吗喂图']);
    expect(textsInWorld(friend, me).slice(-2)).toEqual(['好看吗', '喂']);
    await delay(uploadMs);
    arrive();
    // The finished upload and a new text compete here. Whichever goes first, both people have to
    // end up with the order of the service.
    await Promise.all([sending, conversation.sendText('在吗')]);
    await eventually(() => textsOf(there)).toEqual(textsInWorld(friend, me));
    expect(textsOf(conversation)).toEqual(textsOf(there));
  },
);

test('a picture that went out just before the application closed stands where the peer sees it', async () => {
  const device = new Device(me);
  const { conversation, sending, arrive } = await sendSlowPicture(device);
  sending.catch(() => {});
  await conversation.sendText('好看吗');
  // The service receives the picture but this device does not hear of it before it closes. After
  // the restart the message must be recognised as sent and take the place that the service gave
  // it.
  device.lateAnswers.set(wire.sendPath, new Promise(() => {}));
  arrive();
  await eventually(() => textsInWorld(friend, me).at(-1)).toContain('pictures');
  device.stop();
  const after = await openChat(device.store);
  await eventually(() => last(after).status.name).toBe('sent');
  await eventually(() => textsOf(after).slice(-2)).toEqual(textsInWorld(friend, me).slice(-2));
});

test('texts that wait for a slow answer never change places', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  const before = textsOf(conversation);
  const texts = ['一', '二', '三', '四', '五'];
  // Each text needs 700 ms and a new one starts after 300 ms, so several are waiting at the same
  // time.
  device.waysThere.push(...texts.map(() => 700));
  const orders = new Set<string>();
  scope.own(
    conversation.history.subscribe(() => orders.add(textsOf(conversation).slice(before.length).join(''))),
  );
  const sent = [];
  for (const text of texts) {
    sent.push(conversation.sendText(text));
    await delay(300);
  }
  await Promise.all(sent);
  // Each state just adds one text at the end. Any other entry would mean that a text moved or
  // vanished for a moment.
  expect([...orders]).toEqual(['', '一', '一二', '一二三', '一二三四', '一二三四五']);
});

test('what has not gone out yet stands after what the peer has written meanwhile, for both people', async () => {
  const device = new Device(me);
  const mine = await openChat(device.store);
  const theirs = await openChat(new Device(friend).store, me);
  let arrive = () => {};
  device.lateAnswers.set(
    wire.sendPath,
    new Promise<void>((resolve) => {
      arrive = resolve;
    }),
  );
  await delay(1000 - (Date.now() % 1000)); // times are whole seconds: all this happens within one
  // The first text arrives but its answer is held back, so the second one stays on the device. The
  // friend's answer reaches the service before it, and both people must see it in between.
  const sending = ['去湖边吗', '还是看电影'].map((text) => mine.sendText(text));
  await eventually(() => textsOf(theirs).at(-1)).toBe('去湖边吗');
  await theirs.sendText('好');
  await eventually(() => textsOf(mine).slice(-2)).toEqual(['好', '还是看电影']);
  await delay(100); // the message that was pushed is also loaded
  arrive();
  await delay(50); // the second text goes out with the next second
  sending.push(mine.sendText('或者在家'));
  // Checked right after the call: a new text goes behind the one that is still waiting, not in
  // front of it.
  expect(textsOf(mine).slice(-3)).toEqual(['好', '还是看电影', '或者在家']);
  await Promise.all(sending);
  await mine.sendText('你说呢');
  await eventually(() => textsOf(theirs)).toEqual(textsInWorld(friend, me));
  expect(textsOf(mine)).toEqual(textsOf(theirs));
});

test('a text that others have overtaken stands where the peer sees it: in every window, in the list, and after a restart', async () => {
  const device = new Device(me);
  const mine = await openChat(device.store);
  const other = await openChat(device.openWindow());
  const theirs = await openChat(new Device(friend).store, me);
  // Waits until the text is on screen, then lets the friend write while it is still under way. The
  // delay of 1500 ms ends in a later second, so the two messages differ in their times.
  const overtake = async (text: string, late: Promise<unknown>) => {
    await eventually(() => last(mine).content).toBe(text);
    await theirs.sendText(`比“${text}”快`);
    await late;
  };
  device.waysThere.push(1500);
  await overtake('甲', mine.sendText('甲'));
  sandbox.switches.refuse(wire.sendPath, 500, '稍后再试', 1);
  await expect(mine.sendText('乙')).rejects.toThrow('稍后再试');
  device.waysThere.push(1500);
  // The same must hold for a retry: the text keeps its key but stands where the service receives
  // it the second time.
  await overtake('乙', mine.resendFailedMessage(last(mine)));
  device.waysThere.push(1500);
  const lost = Promise.reject(unreachable());
  // The promise is rejected before a request waits for it. This handler keeps that from counting
  // as an unhandled rejection; the request that awaits the promise later still fails.
  lost.catch(() => {});
  device.lateAnswers.set(wire.sendPath, lost);
  await overtake('丙', expect(mine.sendText('丙')).rejects.toThrow(unreachable()));

  const inWorld = textsInWorld(friend, me);
  expect(inWorld.slice(-6)).toEqual(['比“甲”快', '甲', '比“乙”快', '乙', '比“丙”快', '丙']);
  for (const window of [mine, other, theirs]) await eventually(() => textsOf(window)).toEqual(inWorld);
  await eventually(() => device.store.conversations.value[0]?.lastMessage?.content).toBe('丙');
  device.stop();
  // The corrected order also has to be in the database, since the new application begins with what
  // is stored there.
  expect(textsOf(await openChat(device.store))).toEqual(inWorld);
});

test('a window that was away takes over the order that another one has loaded', async () => {
  const device = new Device(me);
  const mine = await openChat(device.store);
  const other = device.openWindow();
  device.losesPushes = true;
  // The answer comes two seconds later, and the friend writes in between. Without pushes the first
  // window does not learn of that message when its own text is confirmed.
  device.lateAnswers.set(wire.sendPath, delay(2000));
  const sending = mine.sendText('甲');
  await eventually(() => textsInWorld(friend, me).at(-1)).toBe('甲');
  sandbox.world.chats.send(friend, me, '乙');
  await sending;
  // The second window loads both messages in the right order and stores them. The first has to
  // take that over when the person returns.
  await other.syncConversations();
  await openChat(other);
  device.comeBack();
  await eventually(() => textsOf(mine)).toEqual(textsInWorld(friend, me));
});

test('a text that is sent again stands behind one that is under way, and stays there', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  sandbox.switches.refuse(wire.sendPath, 500, '稍后再试', 1);
  await expect(conversation.sendText('一')).rejects.toThrow('稍后再试');
  const failed = last(conversation);
  // The pauses put the first attempt, the second text and the retry into different seconds, so
  // that their order does not depend on equal times.
  await delay(1000); // times are whole seconds
  device.waysThere.push(1500);
  const sending = [conversation.sendText('二')];
  await delay(1000);
  sending.push(conversation.resendFailedMessage(failed));
  const orders = new Set<string>();
  scope.own(conversation.history.subscribe(() => orders.add(textsOf(conversation).slice(-2).join(''))));
  await Promise.all(sending);
  // The subscription begins after the retry has started. A single entry means that the order was
  // right from that moment and did not change when the answers came.
  expect([...orders]).toEqual(['二一']);
});

test('texts keep their order when the answer to one of them is lost', async () => {
  const conversation = await openChat(new Device(me).store);
  sandbox.switches.delay(wire.sendPath, 1100);
  const sending = ['一', '二', '三'].map((text) => conversation.sendText(text));
  // The second text has reached the service while its answer is still delayed. Dropping from now
  // on loses that answer, and the application has to find out by itself that the message arrived.
  await eventually(() => textsInWorld(me, friend).at(-1)).toBe('二');
  sandbox.switches.drop(wire.sendPath);
  // Some of the calls may fail, which is expected here; what counts is the state afterwards.
  await Promise.allSettled(sending);
  await eventually(() => conversation.history.value.messages.map(({ status }) => status.name)).not.toContain(
    'failed',
  );
  expect(textsOf(conversation)).toEqual(textsInWorld(me, friend));
});

test('of two messages in quick succession, the second is sent even if the first is refused', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  device.waysThere.push(50);
  sandbox.switches.refuse(wire.sendPath, 500, '稍后再试', 1);
  // The expectation is attached at once, because the refusal comes while the test is still waiting
  // for the second text.
  const refused = expect(conversation.sendText('一')).rejects.toThrow('稍后再试');
  await conversation.sendText('二');
  await refused;
  expect(textsInWorld(friend, me).at(-1)).toBe('二');
});

test('a picture still uploading is not sent after its conversation is deleted', async () => {
  const device = new Device(me);
  const { conversation, sending, arrive } = await sendSlowPicture(device);
  const inWorld = textsInWorld(friend, me);
  await device.store.deleteConversation(friend.aliasId);
  arrive();
  // The call ends without an error: the person has deleted the conversation, so there is no
  // failure to tell them about. The service must not receive the picture either.
  await sending;
  expect(textsOf(conversation)).toEqual([]);
  expect(textsInWorld(friend, me)).toEqual(inWorld);
});

test('what one window is sending, another can neither interrupt nor send a second time', async () => {
  const device = new Device(me);
  const { conversation, sending, arrive } = await sendSlowPicture(device);
  const other = await openChat(device.openWindow());
  // Both events make the windows look for interrupted messages. The lock of the first window has
  // to keep the second from marking this one as failed.
  device.goOnline();
  device.comeBack();
  await eventually(() => last(other)?.messageKey).toBe(last(conversation).messageKey);
  await delay(50);
  expect(last(other).status.name).toBe('sending');
  arrive();
  await sending;
  await eventually(() => last(other).status.name).toBe('sent');

  device.goOffline();
  await expect(conversation.sendText('到家了')).rejects.toThrow(unreachable());
  device.comeBack();
  await eventually(() => last(other)).toMatchObject({ content: '到家了', status: { name: 'failed' } });
  device.goOnline();
  device.waysThere.push(50);
  // Both windows send the same message again at the same time. One has to wait for the other and
  // then see that it is done: both show `sent`, and the service has a single copy.
  await Promise.all([conversation, other].map((window) => window.resendFailedMessage(last(window))));
  expect([last(conversation), last(other)].map(({ status }) => status.name)).toEqual(['sent', 'sent']);
  expect(textsInWorld(friend, me).filter((text) => text === '到家了')).toHaveLength(1);
});

test.each(['refused', 'interrupted'])(
  'a message that one window is sending shows as failed in another one once it is %s',
  async (how) => {
    const device = new Device(me);
    const { sending, arrive } = await sendSlowPicture(device);
    // In the second case the window closes and nobody waits for this promise, so a rejection is
    // handled here.
    sending.catch(() => {});
    const other = await openChat(device.openWindow());
    await eventually(() => last(other).status.name).toBe('sending');
    sandbox.switches.refuse(wire.sendPath, 500, '稍后再试');
    // Either the upload ends and the service refuses the message, or the sending window disappears
    // and its lock with it. The other window has to notice both.
    if (how === 'refused') arrive();
    else device.stop();
    await eventually(() => last(other).status.name).toBe('failed');
  },
);

test('another window does not take a message for interrupted that has only just been stored', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  const { storeChatMessages } = ChatDatabase.prototype;
  const storing = vi.spyOn(ChatDatabase.prototype, 'storeChatMessages');
  onTestFinished(() => storing.mockRestore());
  // The message is in the database, but the sending window has not yet got the result back. If it
  // took its lock only after that, the window opened here would find an unlocked message and mark
  // it as interrupted.
  storing.mockImplementationOnce(async function (this: ChatDatabase, messages) {
    const stored = await storeChatMessages.call(this, messages);
    const other = await openChat(device.openWindow());
    await eventually(() => last(other)?.content).toBe('在路上');
    await delay(50);
    // A failure here makes the storing fail, so that `sendText` rejects and the test ends with an
    // error.
    expect(last(other).status.name).toBe('sending');
    return stored;
  });
  await conversation.sendText('在路上');
});

test('a message whose answer was lost says `sent` in every window', async () => {
  const device = new Device(me);
  const conversation = await openChat(device.store);
  device.losesReplies = true;
  await expect(conversation.sendText('到了吗')).rejects.toThrow(unreachable());
  device.goOffline();
  device.losesReplies = false;
  // Opened offline, this window knows just the stored failure. Both windows have to ask the
  // service once the connection is back.
  const other = device.openWindow().openConversation(friend.aliasId);
  other.start();
  await eventually(() => last(other)).toMatchObject({ content: '到了吗', status: { name: 'failed' } });
  device.goOnline();
  const states = () => [last(conversation), last(other)].map(({ status }) => status.name);
  await eventually(states).toEqual(['sent', 'sent']);
});

test('a message whose answer was lost says `sent` in both windows once the service answers again', async () => {
  const device = new Device(me);
  const windows = [await openChat(device.store), await openChat(device.openWindow())] as const;
  const [first, second] = windows;
  const states = () => windows.map((window) => last(window).status.name);
  device.losesPushes = true;
  device.waysThere.push(200);
  const sending = expect(first.sendText('到了吗')).rejects.toThrow(unreachable());
  // The second window reads the message from the shared database, so it has to be stored there
  // before the refresh.
  await eventually(() => last(first).localId).toBeLessThan(Number.MAX_SAFE_INTEGER);
  await second.refresh();
  expect(states()).toEqual(['sending', 'sending']);
  // Takes effect while the text is still on its way. It arrives, but answers are lost from here
  // on, so neither window can find out that it did.
  device.losesReplies = true;
  await sending;
  await eventually(states).toEqual(['failed', 'failed']);
  expect(windows.map(({ history }) => history.value.error)).toEqual([null, null]);
  // No event tells of the recovery and pushes stay off, so the windows have to ask again on their
  // own.
  device.losesReplies = false;
  await eventually(states).toEqual(['sent', 'sent']);
});

test('a conversation deleted in one window begins anew in the other one', async () => {
  const device = new Device(me);
  const { conversation, sending, arrive } = await sendSlowPicture(device);
  const other = device.openWindow();
  await other.deleteConversation(friend.aliasId);
  arrive();
  await sending;
  await eventually(() => textsOf(conversation)).toEqual([]);

  sandbox.world.chats.send(friend, me, '还在吗');
  await eventually(() => textsOf(conversation)).toEqual(['还在吗']);
  await other.deleteConversation(friend.aliasId);
  sandbox.world.chats.send(friend, me, '喂');
  // The first window has not been told of the second deletion and adds the new message to what it
  // shows. When the person returns, it compares with the database and drops the older text.
  await eventually(() => textsOf(conversation)).toEqual(['还在吗', '喂']);
  device.comeBack();
  await eventually(() => textsOf(conversation)).toEqual(['喂']);

  device.waysThere.push(50);
  const late = conversation.sendText('我在');
  await eventually(() => last(conversation).localId).toBeLessThan(Number.MAX_SAFE_INTEGER);
  // The text is deleted here while it is still on its way. It arrives all the same, so it has to
  // come back as the sole message and count as sent.
  await other.deleteConversation(friend.aliasId);
  await late;
  await eventually(() => textsOf(conversation)).toEqual(['我在']);
  expect(last(conversation).status.name).toBe('sent');
});

test('the last three closed conversations keep their messages', async () => {
  const { store } = new Device(me);
  await eventually(() => store.conversations.value.length).toBeGreaterThan(4);
  const visit = (peerId: string) => {
    const conversation = store.openConversation(peerId);
    conversation.release();
    return conversation;
  };
  const [first, second, third, fourth] = store.conversations.value.map(({ peerId }) => peerId) as [
    string,
    string,
    string,
    string,
  ];
  visit(fourth);
  // Opening it again takes this conversation out of the closed ones. It stays in use, whatever
  // else is opened and closed.
  const held = store.openConversation(fourth); // no longer counts as closed
  // The closed ones are then, in order, first, second, third and `nobody`. That is one more than
  // are kept, so the first is given up and the second is still the same object.
  const [oldest, kept] = [visit(first), visit(second)];
  visit(third);
  visit('nobody');
  expect(visit(second)).toBe(kept);
  expect(visit(first)).not.toBe(oldest);
  expect(store.openConversation(fourth)).toBe(held);
});

test('a gift given elsewhere adds a line to the conversation', async () => {
  const { store } = new Device(me);
  const stranger = sandbox.world.people.all[30]!;
  const conversation = store.openConversation(stranger.aliasId);
  await store.addGiftNotice(stranger.aliasId, { id: 3, name: '玫瑰' }, 9);
  const { kind, content, status } = last(conversation);
  expect(parseRouteLink(kind, content)).toMatchObject({ kind: MessageBodyKind.notice, text: '玫瑰' });
  // The line is made on this device and not sent to anybody, so it counts as `sent` at once and
  // adds nothing to the unread total.
  expect([status.name, store.unreadTotal.value]).toEqual(['sent', 0]);
});

test('tells of a gift that the person has received', async () => {
  const device = new Device(me);
  const { chats } = sandbox.world;
  await openChat(device.store);
  const gift = (from: Person, to: Person) => chats.send(from, to, '{}', MessageBodyKind.gift.code);
  // A gift that the person gives is also a gift message, but must not be reported as received.
  gift(me, friend);
  chats.send(friend, me, '谢谢');
  await eventually(() => device.store.unreadTotal.value).toBeGreaterThan(0);
  expect(device.onGiftReceived).not.toHaveBeenCalled();
  gift(friend, me);
  await eventually(() => device.onGiftReceived.mock.calls.length).toBe(1);
});

test('pushed messages in quick succession are stored together', async () => {
  const { store } = new Device(me);
  await eventually(() => store.conversations.value.length).toBeGreaterThan(0);
  const storing = vi.spyOn(ChatDatabase.prototype, 'storeChatMessages');
  onTestFinished(() => storing.mockRestore());
  const senders = sandbox.world.people.all.slice(30, 40);
  // Ten people write twice each, without a pause. That makes the 20 messages and the unread count
  // of 2 for each of them.
  for (const sender of [...senders, ...senders]) sandbox.world.chats.send(sender, me, '大家好');
  const unreadOf = () => store.conversations.value.slice(0, 10).map(({ unreadCount }) => unreadCount);
  await eventually(unreadOf).toEqual(senders.map(() => 2));
  // Stores that come from loading a conversation pass a second argument, so the calls without one
  // are those for pushes. A single call with 20 messages is expected.
  const ofPushes = storing.mock.calls.filter(([, page]) => !page);
  expect(ofPushes.map(([messages]) => messages.length)).toEqual([20]);
});

test('many conversations load without a read of the whole list for each', async () => {
  const reading = vi.spyOn(ChatDatabase.prototype, 'loadConversationRows');
  onTestFinished(() => reading.mockRestore());
  const senders = sandbox.world.people.all.slice(5, 55);
  // Sent before the device exists, so the 50 conversations are all loaded by the first start.
  for (const sender of senders) sandbox.world.chats.send(sender, me, '大家好');
  const { store } = new Device(me);
  const loaded = () => store.conversations.value.filter(({ lastMessage }) => lastMessage).length;
  await eventually(loaded).toBeGreaterThanOrEqual(senders.length);
  // Reading the whole list after each conversation would take 50 reads or more; fewer than 25
  // shows that the updates are gathered.
  expect(reading.mock.calls.length).toBeLessThan(senders.length / 2);
});

test('whoever looks at the list right after writing finds the line there, also offline', async () => {
  const device = new Device(me);
  const { store } = device;
  const conversation = await openChat(store);
  device.holdsRequests = true;
  void conversation.sendText('马上回来');
  await new Promise(setImmediate); // the database answers within one turn
  // Looks at the list while the request is still held. The line can therefore come only from the
  // database, not from the service.
  void store.syncConversations();
  await new Promise(setImmediate);
  expect(store.conversations.value[0]?.lastMessage?.content).toBe('马上回来');
});

const RUNS = 6;

// New seeds are drawn for each run and appear in the title. A seed repeats the choice of steps,
// while the exact timing still depends on the machine.
test.each(Array.from({ length: RUNS }, () => Math.floor(Math.random() * 1e6)))(
  'whatever is lost on the way, in the end both windows and the service have the same messages (seed %i)',
  async (seed) => {
    const random = seededRandom(seed);
    const below = (limit: number) => Math.floor(random() * limit);
    const device = new Device(me);
    const second = device.openWindow();
    // A function, because `stop` ends the first window and the next access starts another one. The
    // second window stays the same throughout.
    const windows = () => [device.store, second];
    const open = (peer: Person) => windows()[below(2)]!.openConversation(peer.aliasId);
    const { chats, people } = sandbox.world;
    const peers = people.all.slice(30, 33);
    const shown = new Set<string>();
    let count = 0;
    const pause = () => new Promise((resolve) => setTimeout(resolve, below(12)));
    // Everything that may happen, chosen at random: messages and reports from elsewhere, faults of
    // the network, restarts, reading, and sending. Sending is listed twice, so it comes up more
    // often.
    const steps: ((peer: Person) => unknown)[] = [
      (peer) => Array.from({ length: 1 + below(4) }, () => chats.send(peer, me, '来信')),
      (peer) => chats.send(me, peer, '来自另一台设备'),
      (peer) => chats.markRead(me, peer),
      () => device.goOffline(),
      () => device.goOnline(),
      () => (device.losesPushes = below(2) === 0),
      () => (device.losesReplies = below(2) === 0),
      () => device.stop(),
      () => device.comeBack(),
      (peer) => {
        const conversation = open(peer);
        conversation.start();
        const hide = conversation.show();
        setTimeout(hide, below(20));
      },
      ...[1, 2].map(() => (peer: Person) => {
        // The number makes each text unique, so that a copy or a loss can be recognised at the
        // end.
        const text = `第${++count}句`;
        const sending = open(peer).sendText(text);
        // Remembers each text that became a message, whether its sending succeeded or failed. Only
        // with `NothingSentError` did the text go back to the person, so it need not arrive.
        return sending.then(
          () => shown.add(text),
          (error) => error instanceof NothingSentError || shown.add(text),
        );
      }),
    ];
    for (let step = 0; step < 120; step++) {
      // The step is not awaited: the next one may begin while it is still running, which is what
      // mixes up the orders.
      void steps[below(steps.length)]!(peers[below(peers.length)]!);
      await pause();
    }

    // Takes back the faults and announces the recovery, so that the windows can catch up before
    // they are compared.
    device.losesPushes = false;
    device.losesReplies = false;
    device.goOnline();
    device.comeBack();
    for (const [peer, window] of peers.flatMap((peer) =>
      windows().map((window) => [peer, window] as const),
    )) {
      const conversation = window.openConversation(peer.aliasId);
      await conversation.refresh();
      // Messages under way would make the comparison depend on luck. Failed ones are allowed here,
      // since the loop below sends them again; for those already sent, that call does nothing.
      const settled = () => {
        const { loading, messages } = conversation.history.value;
        return !loading && messages.every(({ status }) => status.name !== 'sending');
      };
      await eventually(settled).toBe(true);
      for (const message of conversation.history.value.messages)
        await conversation.resendFailedMessage(message);
      const side = chats.conversation(me, peer);
      // Lists the ids that one side lacks. A message without an id of the service counts as
      // missing there, so an unsent one keeps this from becoming empty.
      const onlyOnOneSide = () => {
        const here = conversation.history.value.messages.map(({ serverId }) => serverId);
        const there = side.messages.map(({ id }) => id);
        return [
          ...here.filter((id) => id === null || !there.includes(id)),
          ...there.filter((id) => !here.includes(id)),
        ];
      };
      await eventually(onlyOnOneSide).toEqual([]);
      const hide = conversation.show();
      await eventually(() => chats.unreadCount(side)).toBe(0);
      hide();
    }
    const arrived = peers.flatMap((peer) => textsInWorld(peer, me)).filter((text) => text.startsWith('第'));
    // A set drops repeated texts, so equal sizes mean that no text arrived twice. The next check
    // makes sure that none of those shown to the person was lost.
    expect(arrived.length).toBe(new Set(arrived).size);
    expect(arrived).toEqual(expect.arrayContaining([...shown]));
  },
);
