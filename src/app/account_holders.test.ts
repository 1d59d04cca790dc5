/*
 * Opens the account holders over a real session notifier, a SQLite database in a temporary folder
 * and a gateway under the test's control. The first test puts a person's name into everything that
 * can be loaded or entered, then walks the whole object graph from the holders to find where the
 * name is still kept. The others follow an unsent draft through several ways of ending a session,
 * and a profile that loads only after the service has recovered.
 */
import { Signal } from '@preact/signals-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { AppStateStore } from '#account/chat/app_state_store.ts';
import { chatRequests } from '#account/chat/wire.ts';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { ProfileCache } from '#account/people/profile_cache.ts';
import { ProfileMenuStore } from '#account/people/profile_menu_store.ts';
import { Relations } from '#account/people/relations.ts';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { inboxRequests, walletWire, accountRequests as wire } from '#account/wire.ts';
import { Emitter } from '#core/emitter.ts';
import { HolderScope, KeyedHolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { AppConfig } from '#data/app_config.ts';
import { conversationWire, inboxEntryWire, messageWire } from '#data/chat/wire.ts';
import { currentUserWire, profileMenuWire, profileWire } from '#data/people/wire.ts';
import { readFeedEntry } from '#data/rooms/feed_entry.ts';
import { feedEntryWire } from '#data/rooms/wire.ts';
import { SettingsStore } from '#data/settings_store.ts';
import { bannerWire, catalogueWire } from '#data/wire.ts';
import { SqliteDatabases } from '#host/databases.ts';
import { Gateway, type GatewayCall } from '#net/gateway.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { pageWire } from '#net/request_page.ts';
import { Platform } from '#platform/platform.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { callWire } from '#realtime/calls/wire.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';
import { provideAccountHolders } from './account_holders.ts';

/**
 * The name is in both ids, so a profile leaves a trace whichever of them is kept.
 */
const person = (id: string) => ({
  [profileWire.userId]: id,
  [profileWire.aliasId]: `chat of ${id}`,
  [profileWire.followed]: false,
});
const page = (item: object) => ({ [pageWire.next]: -1, [pageWire.items]: [item] });

/** The service's answers, each of which contains the person's name. */
const answers: Record<string, (who: string) => unknown> = {
  [wire.accountPath]: person,
  [wire.equippedPath]: () => ({}),
  [wire.settingsPath]: (who) => ({ [currentUserWire.quickPhrases]: [`${who} was here`] }),
  // Names nobody, because the catalogue is meant to outlive the person. The end of the first test
  // expects to find this text still there.
  [wire.cataloguePath]: () => ({ [catalogueWire.giftTabs]: { 1: '热门' } }),
  [wire.menuPath]: (who) => ({
    [profileMenuWire.more]: [{ [profileMenuWire.label]: `menu of ${who}`, [profileMenuWire.iconUrl]: '' }],
  }),
  [wire.bannersPath]: (who) => [
    {
      [bannerWire.id]: `banner of ${who}`,
      [bannerWire.imageUrl]: '',
      [bannerWire.linkUrl]: '',
      [bannerWire.kind]: 5,
    },
  ],
  [wire.profilePath]: (who) => person(`friend of ${who}`),
  // Ignores which ids were asked for. The alias of this peer, "chat of peer of …", is also the
  // peer id of the conversation below, so the two belong together.
  [wire.profilesPath]: (who) => [person(`peer of ${who}`)],
  [wire.followPath]: () => null,
  [wire.followedPath]: (who) => page(person(`followed by ${who}`)),
  // A balance holds only numbers and leaves no text to find; `visit` therefore puts the name into
  // a purchase.
  [walletWire.balancePath]: () => ({ [walletWire.coins]: 5, [walletWire.secondBalance]: 0 }),
  [inboxRequests.entriesPath]: (who) => ({
    [inboxRequests.entries]: [
      { [inboxEntryWire.id]: 1, [inboxEntryWire.title]: `notice for ${who}`, [inboxEntryWire.iconUrl]: '' },
    ],
  }),
  [callWire.entriesPath]: (who) =>
    page({ [callWire.id]: 1, [callWire.price]: 1, ...person(`callee of ${who}`) }),
  [chatRequests.conversationsPath]: (who) => ({
    [chatRequests.items]: [
      {
        [conversationWire.peerId]: `chat of peer of ${who}`,
        [conversationWire.lastMessage]: { [messageWire.kind]: 1, [messageWire.content]: `dear ${who}` },
      },
    ],
  }),
};

/** Answers only when released, even after an abort. Never answers unknown requests. */
class LateGateway extends Gateway {
  /**
   * One callback for each request that is still held back.
   */
  private waiting: (() => void)[] = [];

  constructor(private readonly session: Pick<AppSessionNotifier, 'userId'>) {
    super();
  }

  override async request<T>({ path }: GatewayCall, read: (data: unknown) => T): Promise<T> {
    // Read before the wait: a request made for lily is answered with lily's data even if ben has
    // signed in by then. Such late answers are what the first test is about.
    const who = this.session.userId ?? 'nobody';
    await new Promise<void>((resolve) => this.waiting.push(resolve));
    const answer = answers[path];
    // For a path without an answer the promise stays pending, so the caller sees neither data nor
    // a failure.
    return answer ? read(answer(who)) : new Promise(() => {});
  }

  /** Answers until no new request has come for a while. */
  async answerAll(): Promise<void> {
    // A round that answers something sets the count to 0 and the loop raises it to 1, so four
    // empty rounds of 5 ms must follow. With no request at all it ends after five.
    for (let quiet = 0; quiet < 5; quiet++) {
      if (this.waiting.length > 0) quiet = 0;
      // `splice(0)` empties the list before the callbacks run. Requests that follow from these
      // answers are collected for the next round.
      for (const answer of this.waiting.splice(0)) answer();
      await new Promise((resolve) => setTimeout(resolve, 5));
    }
  }
}

/** All texts that can be reached from an object, in any kind of container. */
function textsWithin(root: unknown, borrowed: readonly unknown[]): string[] {
  // Starting with the borrowed objects as seen keeps the walk out of them: the session, for one,
  // rightly knows who is signed in. The set also ends cycles.
  const seen = new Set<unknown>(borrowed);
  const left: unknown[] = [root];
  while (left.length > 0) {
    const thing = left.pop();
    if (seen.has(thing)) continue;
    seen.add(thing);
    // Signals come first, since their content is wanted and not their inner fields. `peek` reads
    // it without subscribing. Private TypeScript fields are ordinary properties and are walked as
    // well, but variables held only by a closure are not reached.
    if (thing instanceof Signal) left.push(thing.peek());
    else if (thing instanceof Map) left.push(...thing.keys(), ...thing.values());
    else if (thing instanceof Set) left.push(...thing);
    else if (typeof thing === 'object' && thing !== null) left.push(...Object.values(thing));
  }
  // Strings were added to the set like any object, map keys included, so each text appears once
  // however often it is kept.
  return [...seen].filter((thing) => typeof thing === 'string');
}

/**
 * Nothing is stored and writes are dropped, so the session exists only in memory.
 */
const secrets = { has: () => false, read: async () => null, write: async () => {} };

function openHolders(session: AppSessionNotifier, gateway: Gateway) {
  const databases = releaseAfterTest(new SqliteDatabases(temporaryFolder()));
  // Only the parts of the platform that these tests need, hence the cast below.
  const platform = {
    connectivity: { restored: new Emitter(), network: new ValueHolder('wifi') },
    lifecycle: { state: new ValueHolder('resumed') },
    database: databases,
    pictureInPicture: { available: false },
  };
  const settings = new SettingsStore({ load: async () => new Map(), write: async () => {} });
  const telemetry = new RecordedTelemetry();
  const holders = releaseAfterTest(new HolderScope())
    .lend(AppSessionNotifier, session)
    .lend(Gateway, gateway as Gateway)
    .lend(Platform, platform as never)
    .lend(SettingsStore, settings)
    .lend(Telemetry, telemetry)
    .lend(NtpTimeService, { currentServerTime: Date.now } as never)
    .lend(AppConfig, { envelope: {} } as never)
    .provide(StartupGate, () => new StartupGate());
  provideAccountHolders(holders);
  // The lent objects are returned so that the search for traces can leave them out.
  return { holders, lent: [platform, databases, settings, telemetry] };
}

test('nothing of one person is left when another signs in', async () => {
  const session = new AppSessionNotifier(secrets);
  const gateway = new LateGateway(session);
  const { holders, lent } = openHolders(session, gateway);
  const borrowed = [session, gateway, ...lent];
  // Matches parts of texts, so "chat of friend of lily" counts as a trace of lily.
  const traces = (who: string) => textsWithin(holders, borrowed).filter((text) => text.includes(who));

  /** Opens everything that the application can show. */
  const visit = (who: string) => {
    // Looked up on each visit, because another person has other holders. There are none while
    // nobody is signed in, so a visit needs a session.
    const own = holders.get(KeyedHolderScope).current.peek()!;
    const rooms = own.get(RemovableListState);
    const room = readFeedEntry({
      ...person(`host of ${who}`),
      [feedEntryWire.roomId]: '1',
      [feedEntryWire.kind]: 0,
    });
    // The room is put in by hand, with the name in its host, since no answer above brings one.
    rooms.currentItem.value = room;
    rooms.followed.change(() => [room]);
    own.get(CurrentUserStore);
    own.get(ProfileMenuStore);
    own.get(BannerEntryStore);
    own.get(WalletStore).beginPurchase({ coins: 60, priceCents: 600 }, `card of ${who}`);
    const asked = [
      own.get(ProfileCache).lookupCachedOrLoad(`friend of ${who}`),
      own.get(Relations).followUser(`followed by ${who}`),
      own.get(Relations).listedProfiles.refresh(),
      own.get(CallService).entries.refresh(),
    ];
    // Nobody awaits these calls, and a sign-out may make them fail. Without a handler, an
    // unhandled rejection would fail the test run.
    for (const one of asked) one.catch(() => {});
    own.get(AppStateStore).openConversation(`chat of peer of ${who}`).start();
    own.get(AppStateStore).draftOf('friend').value = `love, ${who}`;
  };

  await session.installSession({ userId: 'lily', token: 'a' });
  visit('lily');
  // Ben signs in before anything was answered, so all that lily asked for arrives while ben is
  // there.
  await session.installSession({ userId: 'ben', token: 'b' });
  await gateway.answerAll();
  expect(traces('lily')).toEqual([]);

  visit('ben');
  await gateway.answerAll();
  // Polled, as the chat message may appear only after the gateway has gone quiet.
  await expect.poll(() => traces('ben')).toContain('dear ben');
  // Shows that the walk does reach these stores. Without this, an empty result for lily could also
  // mean that nothing was searched.
  expect(traces('ben')).toEqual(
    expect.arrayContaining([
      'ben was here',
      'menu of ben',
      'banner of ben',
      'notice for ben',
      ...['friend of', 'peer of', 'followed by', 'callee of', 'host of'].map((whose) => `${whose} ben`),
    ]),
  );

  // Asks again and signs out with the answers outstanding, this time with nobody following.
  visit('ben');
  await session.installSession(null);
  await gateway.answerAll();
  expect([...traces('lily'), ...traces('ben')]).toEqual([]);
  // Also shows that the walk still finds something after the sign-out, so the empty result above
  // means something.
  expect(traces('热门'), 'the catalogue is the same for everyone').toEqual(['热门']);
});

/**
 * Ends the session as the service does, by its token and with a message for the person, unlike a
 * sign-out, which installs null.
 */
const ended = (session: AppSessionNotifier) =>
  session.endSessionOf(session.session.value!.token, '在别处登录了');

// Each row gives how a session ends, who signs in afterwards, and what the draft then holds. In
// the second row ben's stay in between is enough to discard lily's text, although she comes back.
test.each([
  ['the service has ended their session: it is there again', ended, ['lily'], '写到一半'],
  ['somebody else was signed in meanwhile: it is gone', ended, ['ben', 'lily'], ''],
  ['somebody else signs in: they do not see it', ended, ['ben'], ''],
  [
    'they have signed out: it is gone',
    (session: AppSessionNotifier) => session.installSession(null),
    ['lily'],
    '',
  ],
])('what a person was writing when %s', async (_, end, next, left) => {
  const session = new AppSessionNotifier(secrets);
  const { holders } = openHolders(session, new FakeGateway());
  // Asks for the current holders at each call, so after a new sign-in it reads the draft of
  // whoever is there now. Here 'ben' is the partner in the conversation, also when ben is the one
  // signed in.
  const draft = () => holders.get(KeyedHolderScope).current.peek()!.get(AppStateStore).draftOf('ben');
  await session.installSession({ userId: 'lily', token: 'a' });
  draft().value = '写到一半';
  for (const userId of next) {
    await end(session);
    // The token differs from the first one, so a draft that comes back is tied to the person and
    // not to the session.
    await session.installSession({ userId, token: `${userId} again` });
  }
  expect(draft().value).toBe(left);
});

test('what could not be loaded comes with the account, once the service answers again', async () => {
  vi.useFakeTimers();
  // Registered at once, so the real timers return even if an expectation fails.
  onTestFinished(() => {
    vi.useRealTimers();
  });
  const session = new AppSessionNotifier(secrets);
  const gateway = new FakeGateway();
  const { holders } = openHolders(session, gateway);
  await session.installSession({ userId: 'lily', token: 'a' });
  // Lets 20 seconds pass without any answer prepared, so the first attempts to load have come to
  // nothing.
  await vi.advanceTimersByTimeAsync(20_000);
  for (const [path, answer] of Object.entries(answers)) gateway.answer(path, answer('lily'));
  // The answers are ready now, but no time has passed since, so no new attempt has been made.
  expect(holders.get(CurrentUserStore).profile.value).toBeNull();
  // Gives a later attempt up to a minute of fake time. The async form also lets promises settle
  // between the timers, which a chain of loads needs.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(holders.get(CurrentUserStore).profile.value).toMatchObject({ quickPhrases: ['lily was here'] });
});
