import { batch } from '@preact/signals-core';
import type { ProfileCache } from '#account/people/profile_cache.ts';
import { AsyncCache } from '#core/async_cache.ts';
import { readOrNull } from '#core/json.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import {
  type ContestEnd,
  type ContestStatus,
  type RoomCallRecord,
  type RoomCallSnapshot,
  type RoomOutcomeKind,
  type RoomTally,
  type RulesSection,
  readContestClose,
  readContestEnd,
  readContestStatus,
  readRoomCallRecord,
  readRoomOutcome,
  readRoomTally,
} from '#data/rooms/room_contest.ts';
import type { ContestEventKind, RoomEvent } from '#data/rooms/room_events.ts';
import { isLasting, isRefusal } from '#net/gateway.ts';
import { loadBeforeEvents } from '../connection/load_before_events.ts';
import type { RoomPanelModel } from '../page/room_panel_model.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';
import type { RoomMediaController } from '../video/room_media_controller.ts';
import { watchForMissedEnd } from './missed_end.ts';

/** The phase of a contest. Only two phases have a countdown. */
export interface RoomCallPhase {
  readonly name: 'none' | 'before' | 'first' | 'second' | 'after';
  readonly secondsLeft: number | null;
}

/** The score of a contest, its result, and what the loser has to do. */
interface ContestScore {
  readonly tally: RoomTally;
  readonly outcome: RoomOutcomeKind | null;
  readonly status: ContestStatus | null;
}

const noContest: RoomCallPhase = { name: 'none', secondsLeft: null };
const noScore: ContestScore = {
  tally: { ownScore: 0, peerScore: 0, ownGivers: [], peerGivers: [] },
  outcome: null,
  status: null,
};

/** The timed contest between the room's host and another host. Gifts decide the score. */
export class RoomSessionController {
  private readonly scope = new Scope();
  private readonly peerHolder = this.scope.own(new ValueHolder<UserProfile | null>(null));
  private readonly phaseHolder = this.scope.own(new ValueHolder(noContest));
  private readonly scoreHolder = this.scope.own(new ValueHolder(noScore));
  private readonly shownHolder = this.scope.own(new ValueHolder(false));
  private clock = () => {};
  private stopWatch = () => {};
  private loading = false;
  private lastEnded: number | null = null;
  private readonly rules: AsyncCache<number, readonly RulesSection[]>;

  /** Whether two hosts are shown side by side. Stays true between contests that follow each other. */
  readonly shown: ReadonlySignal<boolean> = this.shownHolder;
  readonly peer: ReadonlySignal<UserProfile | null> = this.peerHolder;
  readonly phase: ReadonlySignal<RoomCallPhase> = this.phaseHolder;
  readonly score: ReadonlySignal<ContestScore> = this.scoreHolder;

  constructor(
    private readonly room: Pick<RoomStateHolder, 'worker' | 'requests' | 'contestId'>,
    private readonly panel: Pick<RoomPanelModel, 'enterTwoPartyMode'>,
    private readonly media: Pick<RoomMediaController, 'applySplitLayout' | 'applyFullLayout'>,
    private readonly profiles: Pick<ProfileCache, 'lookupCachedOrLoad'>,
    /** Milliseconds since the epoch. */
    private readonly serverTime: () => number,
  ) {
    this.rules = new AsyncCache((contestId) => room.requests.contestRules(contestId));
    this.scope.own(() => this.endSplit()); // the room's media outlives the visit
    this.scope.own(
      room.worker.updates.listen(({ contestEvents = [] }) => {
        for (const event of contestEvents) readOrNull(() => this.take(event));
      }),
    );
    this.scope.own(
      loadBeforeEvents(room.worker, () =>
        room.contestId === null ? this.loadRunning() : this.checkEnd(room.contestId),
      ),
    );
  }

  /** The rules of the running contest, or the rules with the given id. Cached. */
  fetchRoomListCached(id = this.room.contestId): Promise<readonly RulesSection[]> {
    return id === null ? Promise.resolve([]) : this.rules.get(id);
  }

  release(): void {
    this.scope.release();
  }

  private take({ kind, payload }: RoomEvent<ContestEventKind>): void {
    if (kind === 'started') this.startRoomCall(readRoomCallRecord(payload));
    else if (kind === 'closed') this.endRoomCall(readContestClose(payload));
    else if (kind === 'ended') this.endRoomCall(readContestEnd(payload));
    else if (kind === 'tally') this.show({ tally: readRoomTally(payload) });
    else if (kind === 'outcome') this.show(readRoomOutcome(payload));
    else if (kind === 'status') this.show({ status: readContestStatus(payload) });
    else return;
    // An event of an unknown contest: it began between the gateway's answer and the first update.
    if (this.room.contestId === null && this.lastEnded === null) void this.loadRunning();
  }

  /** Asks the gateway for a running contest. */
  private async loadRunning(): Promise<void> {
    if (this.loading) return;
    this.loading = true;
    const score = this.scoreHolder.peek();
    await this.room.requests.contest().then(
      (snapshot) => {
        this.loading = false;
        if (snapshot) this.join(snapshot, score);
      },
      (error) => {
        // After a refusal, the next event asks again. Otherwise the person has left, or the answer is unreadable.
        this.loading = !isRefusal(error);
      },
    );
  }

  /** `before` is the score from when the gateway was asked. A score that the room has sent since is newer. */
  private join(snapshot: RoomCallSnapshot, before: ContestScore): void {
    if (this.scope.released || snapshot.id === this.lastEnded || !this.isCurrent(snapshot.id)) return;
    const outdated = this.scoreHolder.peek() !== before;
    this.startRoomCall(snapshot);
    if (!outdated) this.show(snapshot.result ?? { tally: snapshot.tally });
  }

  private startRoomCall(contest: RoomCallRecord): void {
    const last = this.room.contestId;
    this.room.contestId = contest.id;
    if (last !== null && last !== contest.id) this.scoreHolder.value = noScore; // its end was not announced
    if (!this.shownHolder.peek()) {
      this.shownHolder.value = true;
      this.panel.enterTwoPartyMode();
      this.media.applySplitLayout();
    }
    this.scope.drop(this.clock);
    this.evaluateCallPhase(contest);
    this.clock = this.scope.every(1000, () => this.evaluateCallPhase(contest));
    this.scope.drop(this.stopWatch);
    this.stopWatch = this.scope.own(
      watchForMissedEnd(contest.endsAt - this.serverTime(), () => this.checkEnd(contest.id)),
    );
    if (this.peerHolder.peek()?.id === contest.peerId) return;
    const load = () => this.profiles.lookupCachedOrLoad(contest.peerId);
    retryLoad(load, { signal: this.scope.signal, unless: isLasting }).then(
      (profile) => {
        // Between two contests the last host stays visible.
        if (this.shownHolder.peek() && this.isCurrent(contest.id)) this.peerHolder.value = profile;
      },
      () => {},
    );
  }

  /** Ends the contest if the gateway no longer names it. */
  private async checkEnd(id: number): Promise<void> {
    const running = await this.room.requests.contest().catch(() => ({ id }));
    if (running?.id === id || this.room.contestId !== id || this.scope.released) return;
    this.endRoomCall({ id, keepsLayout: false, nextId: null });
    if (running) await this.loadRunning();
  }

  private endRoomCall({ id, keepsLayout, nextId }: ContestEnd): void {
    if (!this.isCurrent(id)) return;
    this.lastEnded = id;
    this.scope.drop(this.clock);
    this.scope.drop(this.stopWatch);
    this.room.contestId = keepsLayout ? nextId : null;
    batch(() => {
      this.phaseHolder.value = noContest;
      this.scoreHolder.value = noScore;
      if (!keepsLayout) this.endSplit();
    });
  }

  private endSplit(): void {
    this.peerHolder.value = null;
    if (!this.shownHolder.peek()) return;
    this.shownHolder.value = false;
    this.media.applyFullLayout();
  }

  private show(change: Partial<ContestScore>): void {
    if (change.status && !this.isCurrent(change.status.id)) return;
    this.scoreHolder.update((score) => ({ ...score, ...change }));
  }

  /** Whether an event belongs to the current contest. Others come too late. */
  private isCurrent(contestId: number): boolean {
    return this.room.contestId === null || this.room.contestId === contestId;
  }

  private evaluateCallPhase({ startsAt, turnsAt, endsAt }: RoomCallRecord): void {
    const now = Math.floor(this.serverTime());
    const secondsTo = (time: number) => Math.ceil((time - now) / 1000);
    if (now < startsAt) this.phaseHolder.value = { name: 'before', secondsLeft: null };
    else if (now < turnsAt) this.phaseHolder.value = { name: 'first', secondsLeft: secondsTo(turnsAt) };
    else if (now < endsAt) this.phaseHolder.value = { name: 'second', secondsLeft: secondsTo(endsAt) };
    else if (this.phaseHolder.peek() !== noContest) {
      this.phaseHolder.value = { name: 'after', secondsLeft: null };
    }
  }
}
