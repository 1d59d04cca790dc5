import { batch } from '@preact/signals-core';
import { readOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import {
  type ChallengeResult,
  type ChallengeStart,
  readChallengeProgress,
  readChallengeResult,
  readChallengeStart,
} from '#data/rooms/room_challenge.ts';
import type { ContestEventKind, RoomEvent } from '#data/rooms/room_events.ts';
import { isRefusal } from '#net/gateway.ts';
import { loadBeforeEvents } from '../connection/load_before_events.ts';
import { watchForMissedEnd } from '../contest/missed_end.ts';
import type { RoomPanelModel } from '../page/room_panel_model.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';
import type { RoomMediaController } from '../video/room_media_controller.ts';
import { CountdownTicker } from './countdown_ticker.ts';

/** The challenge of a room: its gifts drive an opponent away before the time is over. */
export class RoomChallenge {
  private readonly scope = new Scope();
  private readonly tickerHolder = this.scope.own(new ValueHolder<CountdownTicker | null>(null));
  private readonly resultHolder = this.scope.own(new ValueHolder<ChallengeResult | null>(null));
  /** A challenge has ended since the person entered. */
  private anyEnded = false;
  private loading = false;
  private stopWatch = () => {};

  /** Null without a running challenge. */
  readonly ticker: ReadonlySignal<CountdownTicker | null> = this.tickerHolder;
  /** The result of the last challenge, until the next one begins. */
  readonly result: ReadonlySignal<ChallengeResult | null> = this.resultHolder;

  constructor(
    private readonly room: Pick<RoomStateHolder, 'worker' | 'requests'>,
    private readonly panel: Pick<RoomPanelModel, 'enterTwoPartyMode'>,
    private readonly media: Pick<RoomMediaController, 'shareStage'>,
    /** Milliseconds since the epoch. */
    private readonly serverTime: () => number,
  ) {
    this.scope.own(() => this.endCountdownEvent()); // the room's media outlives the visit
    this.scope.own(
      room.worker.updates.listen(({ contestEvents = [] }) => {
        for (const event of contestEvents) readOrNull(() => this.take(event));
      }),
    );
    this.scope.own(
      loadBeforeEvents(room.worker, () => {
        const ticker = this.tickerHolder.peek();
        return ticker ? this.checkEnd(ticker) : this.loadRunning();
      }),
    );
  }

  release(): void {
    this.scope.release();
  }

  private take({ kind, payload }: RoomEvent<ContestEventKind>): void {
    if (kind === 'splitStarted') this.startCountdownEvent(readChallengeStart(payload));
    else if (kind === 'splitUpdated') {
      this.tickerHolder.peek()?.applyCountdownProgress(readChallengeProgress(payload));
      // Progress of an unknown challenge: it began between the gateway's answer and the first update.
      if (!this.tickerHolder.peek() && !this.anyEnded) void this.loadRunning();
    } else if (kind === 'splitResult') {
      this.resultHolder.value = readChallengeResult(payload);
      this.endCountdownEvent();
    } else if (kind === 'splitEnded') this.endCountdownEvent();
  }

  /** Asks the gateway for a running challenge. */
  private async loadRunning(): Promise<void> {
    if (this.loading) return;
    this.loading = true;
    await this.room.requests.runningChallenge().then(
      (running) => {
        this.loading = false;
        // The room's updates are newer than this answer.
        const outdated = this.anyEnded || this.tickerHolder.peek() !== null;
        if (running && !this.scope.released && !outdated) this.startCountdownEvent(running);
      },
      (error) => {
        // After a refusal, the next event asks again. Otherwise the person has left, or the answer is unreadable.
        this.loading = !isRefusal(error);
      },
    );
  }

  private startCountdownEvent(challenge: ChallengeStart): void {
    const before = this.tickerHolder.peek();
    const ticker = new CountdownTicker(challenge, this.serverTime);
    this.scope.drop(this.stopWatch);
    this.stopWatch = this.scope.own(
      watchForMissedEnd(ticker.endsAt - this.serverTime(), () => this.checkEnd(ticker)),
    );
    batch(() => {
      this.resultHolder.value = null;
      this.tickerHolder.value = ticker;
      if (before) return;
      this.panel.enterTwoPartyMode();
      this.media.shareStage(true);
    });
    before?.release();
  }

  /** Ends the challenge if the gateway no longer names it. */
  private async checkEnd(ticker: CountdownTicker): Promise<void> {
    const { challenge } = ticker;
    const running = await this.room.requests.runningChallenge().catch(() => challenge);
    if (running?.id === challenge.id || this.tickerHolder.peek() !== ticker) return;
    if (running) this.startCountdownEvent(running);
    else this.endCountdownEvent();
  }

  private endCountdownEvent(): void {
    this.anyEnded = true;
    const ticker = this.tickerHolder.peek();
    if (!ticker) return;
    this.scope.drop(this.stopWatch);
    batch(() => {
      this.tickerHolder.value = null;
      this.media.shareStage(false);
    });
    ticker.release();
  }
}
