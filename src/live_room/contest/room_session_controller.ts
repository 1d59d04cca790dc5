import { batch } from '@preact/signals-core';
import type { ProfileCache } from '#account/people/profile_cache.ts';
import { AsyncCache } from '#core/async_cache.ts';
import { readOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import {
  type RoomCallEnd,
  type RoomCallRecord,
  type RoomCallSnapshot,
  type RoomCallStatus,
  type RoomOutcomeKind,
  type RoomTally,
  type RulesSection,
  readRoomCallClose,
  readRoomCallEnd,
  readRoomCallRecord,
  readRoomCallStatus,
  readRoomOutcome,
  readRoomTally,
} from '#data/rooms/room_call.ts';
import type { RoomCallEventKind, RoomEvent } from '#data/rooms/room_events.ts';
import type { RoomPanelModel } from '../page/room_panel_model.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';
import type { RoomMediaController } from '../video/room_media_controller.ts';
import { watchForMissedEnd } from './missed_end.ts';

/** The phase of a call. Only two phases have a countdown. */
export interface RoomCallPhase {
  readonly name: 'none' | 'before' | 'first' | 'second' | 'after';
  readonly secondsLeft: number | null;
}

/** The score of a call, its result, and what the loser has to do. */
interface RoomCallScore {
  readonly tally: RoomTally;
  readonly outcome: RoomOutcomeKind | null;
  readonly status: RoomCallStatus | null;
}

const noCall: RoomCallPhase = { name: 'none', secondsLeft: null };
const noScore: RoomCallScore = {
  tally: { ownScore: 0, peerScore: 0, ownGivers: [], peerGivers: [] },
  outcome: null,
  status: null,
};

/** The contest between the room's host and another host: a timed call whose score comes from gifts. */
export class RoomSessionController {
  private readonly scope = new Scope();
  private readonly peerHolder = this.scope.own(new ValueHolder<UserProfile | null>(null));
  private readonly phaseHolder = this.scope.own(new ValueHolder(noCall));
  private readonly scoreHolder = this.scope.own(new ValueHolder(noScore));
  private readonly shownHolder = this.scope.own(new ValueHolder(false));
  private clock = () => {};
  private stopWatch = () => {};
  private loading = false;
  private lastEnded: number | null = null;
  private readonly rules: AsyncCache<number, readonly RulesSection[]>;

  /** Whether two hosts are shown side by side. Stays true between calls that follow each other. */
  readonly shown: ReadonlySignal<boolean> = this.shownHolder;
  readonly peer: ReadonlySignal<UserProfile | null> = this.peerHolder;
  readonly phase: ReadonlySignal<RoomCallPhase> = this.phaseHolder;
  readonly score: ReadonlySignal<RoomCallScore> = this.scoreHolder;

  constructor(
    private readonly room: Pick<RoomStateHolder, 'worker' | 'requests' | 'callId'>,
    private readonly panel: Pick<RoomPanelModel, 'enterTwoPartyMode' | 'leaveTwoPartyMode'>,
    private readonly media: Pick<RoomMediaController, 'applySplitLayout' | 'applyFullLayout'>,
    private readonly profiles: Pick<ProfileCache, 'lookupCachedOrLoad'>,
    /** Milliseconds since the epoch. */
    private readonly serverTime: () => number,
  ) {
    this.rules = new AsyncCache((callId) => room.requests.callRules(callId));
    this.scope.own(() => this.endSplit()); // the room's media outlives the visit
    this.scope.own(
      room.worker.updates.listen(({ callEvents = [] }) => {
        for (const event of callEvents) readOrNull(() => this.take(event));
      }),
    );
    this.loadRunning();
  }

  /** The rules of the running call, or the rules with the given id. Cached. */
  fetchRoomListCached(id = this.room.callId): Promise<readonly RulesSection[]> {
    return id === null ? Promise.resolve([]) : this.rules.get(id);
  }

  release(): void {
    this.scope.release();
  }

  private take({ kind, payload }: RoomEvent<RoomCallEventKind>): void {
    if (kind === 'started') this.startRoomCall(readRoomCallRecord(payload));
    else if (kind === 'closed') this.endRoomCall(readRoomCallClose(payload));
    else if (kind === 'ended') this.endRoomCall(readRoomCallEnd(payload));
    else if (kind === 'tally') this.show({ tally: readRoomTally(payload) });
    else if (kind === 'outcome') this.show(readRoomOutcome(payload));
    else if (kind === 'status') this.show({ status: readRoomCallStatus(payload) });
    else return;
    // An event of an unknown call: it began between the gateway's answer and the first update.
    if (this.room.callId === null && this.lastEnded === null) this.loadRunning();
  }

  /** Asks the gateway for a running call. */
  private loadRunning(): void {
    if (this.loading) return;
    this.loading = true;
    this.room.requests.call().then(
      (snapshot) => {
        this.loading = false;
        if (snapshot) this.join(snapshot);
      },
      () => {}, // the person has left, or the answer is unreadable
    );
  }

  private join(snapshot: RoomCallSnapshot): void {
    if (this.scope.released || snapshot.id === this.lastEnded || !this.isCurrent(snapshot.id)) return;
    this.startRoomCall(snapshot);
    this.show(snapshot.result ?? { tally: snapshot.tally });
  }

  private startRoomCall(call: RoomCallRecord): void {
    this.room.callId = call.id;
    if (!this.shownHolder.peek()) {
      this.shownHolder.value = true;
      this.panel.enterTwoPartyMode();
      this.media.applySplitLayout();
    }
    this.scope.drop(this.clock);
    this.evaluateCallPhase(call);
    this.clock = this.scope.every(1000, () => this.evaluateCallPhase(call));
    this.scope.drop(this.stopWatch);
    this.stopWatch = this.scope.own(
      watchForMissedEnd(call.endsAt - this.serverTime(), () => this.checkEnd(call.id)),
    );
    if (this.peerHolder.peek()?.id === call.peerId) return;
    this.profiles.lookupCachedOrLoad(call.peerId).then(
      (profile) => {
        // Between two calls the last host stays visible.
        if (this.shownHolder.peek() && this.isCurrent(call.id)) this.peerHolder.value = profile;
      },
      () => {},
    );
  }

  /** Ends the call if the gateway no longer names it. */
  private async checkEnd(id: number): Promise<void> {
    const running = await this.room.requests.call().catch(() => ({ id }));
    if (running?.id === id || this.room.callId !== id || this.scope.released) return;
    this.endRoomCall({ id, keepsLayout: false, nextId: null });
    if (running) this.loadRunning();
  }

  private endRoomCall({ id, keepsLayout, nextId }: RoomCallEnd): void {
    if (!this.isCurrent(id)) return;
    this.lastEnded = id;
    this.scope.drop(this.clock);
    this.scope.drop(this.stopWatch);
    this.room.callId = keepsLayout ? nextId : null;
    batch(() => {
      this.phaseHolder.value = noCall;
      this.scoreHolder.value = noScore;
      if (!keepsLayout) this.endSplit();
    });
  }

  private endSplit(): void {
    this.peerHolder.value = null;
    if (!this.shownHolder.peek()) return;
    this.shownHolder.value = false;
    this.media.applyFullLayout();
    this.panel.leaveTwoPartyMode();
  }

  private show(change: Partial<RoomCallScore>): void {
    if (change.status && !this.isCurrent(change.status.id)) return;
    this.scoreHolder.update((score) => ({ ...score, ...change }));
  }

  /** Whether an event belongs to the current call. Others come too late. */
  private isCurrent(callId: number): boolean {
    return this.room.callId === null || this.room.callId === callId;
  }

  private evaluateCallPhase({ startsAt, turnsAt, endsAt }: RoomCallRecord): void {
    const now = Math.floor(this.serverTime());
    const secondsTo = (time: number) => Math.ceil((time - now) / 1000);
    if (now < startsAt) this.phaseHolder.value = { name: 'before', secondsLeft: null };
    else if (now < turnsAt) this.phaseHolder.value = { name: 'first', secondsLeft: secondsTo(turnsAt) };
    else if (now < endsAt) this.phaseHolder.value = { name: 'second', secondsLeft: secondsTo(endsAt) };
    else if (this.phaseHolder.peek() !== noCall) {
      this.phaseHolder.value = { name: 'after', secondsLeft: null };
    }
  }
}
