/*
 * Turns each question about one room into a gateway call and its answer into typed data. Most
 * methods go through `request`, which adds the room's id and the cancelling signal. Those whose
 * data is needed from the start wrap that call in `untilAnswered`, which repeats it after passing
 * failures; the others fail at once and leave the reaction to the caller. The contest and the
 * challenge come from one answer, so both methods share a load while it is pending.
 */
import { joinPending } from '#core/async_cache.ts';
import type { Events } from '#core/emitter.ts';
import { decodeJsonMap, optionalBool, readJsonList, requiredInt } from '#core/json.ts';
import type { JsonValue } from '#core/json_value.ts';
import { retryLoad } from '#core/retry_load.ts';
import type { RoomId, UserId } from '#data/ids.ts';
import { type ChallengeStart, readRunningChallenge } from '#data/rooms/room_challenge.ts';
import {
  type RoomCallSnapshot,
  type RulesSection,
  readRoomCallSnapshot,
  readRulesSection,
} from '#data/rooms/room_contest.ts';
import {
  type CallOffer,
  type RoomDetail,
  type RoomEntryReply,
  readCallOffer,
  readRoomDetail,
  readRoomEntryReply,
} from '#data/rooms/room_detail.ts';
import {
  type BoxFind,
  type CategoryUserEntry,
  type RoomMode,
  readBoxFind,
  readCategoryUserEntry,
  readRoomMode,
} from '#data/rooms/room_lists.ts';
import { ask, askOnce, type Gateway, isLasting } from '#net/gateway.ts';
import { pageWire, requestPageWithSize } from '#net/request_page.ts';
import { RankingCategory, type RankingPage, readRankingReply } from '../audience/ranking_page.ts';
import { type MenuPage, readMenuPage } from '../host_menu/menu_page.ts';
import { readWebEntry, type WebEntry } from '../page/web_entry.ts';
import { roomRequests as wire } from '../wire.ts';
import { type RoomEventSummary, readRoomEventSummary } from './room_event_summary.ts';

const RANKING_PAGE_SIZE = 20;
const PODIUM_SIZE = 3;

/** The countdown to the free gift for staying in a room. */
export interface CountdownConfig {
  readonly enabled: boolean;
  readonly seconds: number;
}

/**
 * Requests to the gateway about one room. The signal cancels them when the person leaves. Data that the room
 * needs from the start is retried until the service answers.
 */
export class RoomRequests {
  /**
   * Loads under way, by path. `contestAndChallenge` uses it so that simultaneous callers wait for
   * one request.
   */
  private readonly pending = new Map<string, Promise<unknown>>();

  constructor(
    private readonly gateway: Gateway,
    private readonly roomId: RoomId,
    private readonly signal: AbortSignal,
    /** Emits when the network is back. */
    private readonly restored?: Events,
  ) {}

  /** Details of the room, including the address of its own server. */
  detail(): Promise<RoomDetail> {
    return this.request('signed', wire.detailPath, readRoomDetail);
  }

  entry(hostId: UserId): Promise<RoomEntryReply> {
    const params = { [wire.hostId]: hostId };
    return this.untilAnswered(() => this.request('signed', wire.entryPath, readRoomEntryReply, params));
  }

  callOffer(hostId: UserId): Promise<CallOffer | null> {
    const params = { [wire.hostId]: hostId };
    return this.untilAnswered(() => this.request('plain', wire.callOfferPath, readCallOffer, params));
  }

  /** The running contest with another host, or null. */
  contest(): Promise<RoomCallSnapshot | null> {
    // The shared answer is raw data; this method and `runningChallenge` each read their own part
    // of it.
    return this.contestAndChallenge().then(readRoomCallSnapshot);
  }

  /** The running challenge, or null. */
  runningChallenge(): Promise<ChallengeStart | null> {
    return this.contestAndChallenge().then(readRunningChallenge);
  }

  /**
   * Asks the gateway directly instead of through `request`, because rules belong to a contest: the
   * room's id is not sent.
   */
  contestRules(contestId: number): Promise<readonly RulesSection[]> {
    const params = { [wire.contestId]: contestId };
    return ask(
      this.gateway,
      { kind: 'live', method: 'GET', path: wire.contestRulesPath, params, signal: this.signal },
      (data) => readJsonList(decodeJsonMap(data)[wire.contestRules], readRulesSection),
    );
  }

  ranking(category: RankingCategory, position: number): Promise<RankingPage> {
    // The reader needs the requested position as well as the data, so it is bound here before the
    // call.
    const read = (data: unknown) => readRankingReply(data, position);
    const page = { [pageWire.position]: position, [pageWire.size]: RANKING_PAGE_SIZE };
    return this.request('signed', wire.rankingPath, read, {
      [wire.rankingCategory]: category.param,
      ...page,
    });
  }

  /** The three top givers of the present visit. */
  async podium(): Promise<readonly CategoryUserEntry[]> {
    const { items } = await requestPageWithSize(this.gateway, {
      path: wire.podiumPath,
      position: 0,
      size: PODIUM_SIZE,
      readItem: readCategoryUserEntry,
      params: { [wire.roomId]: this.roomId, [wire.rankingCategory]: RankingCategory.visit.param },
      signal: this.signal,
    });
    return items;
  }

  /** The room's activities. */
  modes(hostId: UserId): Promise<readonly RoomMode[]> {
    const read = (data: unknown) => readJsonList(data, readRoomMode);
    return this.untilAnswered(() => this.request('signed', wire.modesPath, read, { [wire.hostId]: hostId }));
  }

  eventSummary(): Promise<RoomEventSummary> {
    return this.untilAnswered(() => this.request('signed', wire.eventsPath, readRoomEventSummary));
  }

  webEntries(): Promise<readonly WebEntry[]> {
    return this.request('signed', wire.gamesPath, (data) => readJsonList(data, readWebEntry));
  }

  offerCountdown(): Promise<CountdownConfig> {
    return this.untilAnswered(() => this.request('signed', wire.offerPath, readCountdownConfig));
  }

  boxFinds(hostId: UserId): Promise<readonly BoxFind[]> {
    const read = (data: unknown) => readJsonList(data, readBoxFind);
    return this.request('signed', wire.boxFindsPath, read, { [wire.hostId]: hostId });
  }

  hostMenu(): Promise<MenuPage> {
    return this.request('signed', wire.menuPath, readMenuPage);
  }

  /** Claims a box, once per person. Leaving the room does not cancel it. */
  claim(itemId: string): Promise<void> {
    // No signal is passed on, which is what lets a claim finish after the person has left.
    const params = { [wire.roomId]: this.roomId, [wire.itemId]: itemId };
    return askOnce(this.gateway, { path: wire.claimPath, params });
  }

  /** One answer has both the contest and the challenge. Later changes come from the room's server. */
  private contestAndChallenge(): Promise<unknown> {
    // The data is handed on unread, since the two callers want different types from it.
    const ask = () => this.request('live', wire.contestPath, (data) => data);
    // The retrying load is what gets shared, not a single try. If `contest` and `runningChallenge`
    // are called together and the first try fails, the service sees two requests in all, not four.
    return joinPending(this.pending, wire.contestPath, () => this.untilAnswered(ask));
  }

  /**
   * Takes a function rather than a promise, because each try has to send a new request. A lasting
   * failure, such as a refusal or an unreadable answer, rejects after the first try. Otherwise it
   * tries again, at the latest when `restored` emits, until it succeeds or the signal aborts,
   * which rejects the promise.
   */
  private untilAnswered<T>(ask: () => Promise<T>): Promise<T> {
    return retryLoad(ask, { signal: this.signal, restored: this.restored, unless: isLasting });
  }

  private request<T>(
    kind: 'plain' | 'live' | 'signed',
    path: string,
    read: (data: unknown) => T,
    more: Record<string, JsonValue> = {},
  ): Promise<T> {
    // The room's id comes last, so an entry in `more` cannot replace it.
    const params = { ...more, [wire.roomId]: this.roomId };
    // Signed requests are posted; plain and live ones are GET requests.
    const method = kind === 'signed' ? 'POST' : 'GET';
    return ask(this.gateway, { kind, method, path, params, signal: this.signal }, read);
  }
}

function readCountdownConfig(data: unknown): CountdownConfig {
  const map = decodeJsonMap(data);
  // A missing flag means that no countdown is offered, but missing seconds make the whole answer
  // unreadable, even when the flag is false.
  return { enabled: optionalBool(map, wire.offered) ?? false, seconds: requiredInt(map, wire.seconds) };
}
