import { computed } from '@preact/signals-core';
import { isTooFewCoins } from '#account/coins/too_few_coins.ts';
import { Emitter, type Events } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { CallOffer } from '#data/rooms/room_detail.ts';
import { type CallEntryRecord, coinsForCall } from '#realtime/calls/call_entry.ts';
import { callFailureOf } from '#realtime/calls/call_failure.ts';
import type { CallService } from '#realtime/calls/call_service.ts';
import type { TimedRequest, TimedRequestState } from '#realtime/calls/timed_request.ts';
import { logOperationResult } from '#telemetry/reports.ts';
import type { TrackRun } from '#telemetry/track_run.ts';

interface HostCallRequest {
  readonly offer: CallOffer;
  /** With the present price: the call is free if the host is calling, too. */
  readonly entry: CallEntryRecord;
  readonly withVideo: boolean;
  /** The call's telemetry, which starts with the person's tap. */
  readonly run: TrackRun<'call'>;
}

interface Running extends HostCallRequest {
  readonly request: TimedRequest;
}

/** Requests a call with the host of a room, one at a time, while the person stays in the room. */
export class CallRequestController {
  private readonly scope = new Scope();
  private readonly askedHolder = this.scope.own(new ValueHolder<Running | null>(null));
  private readonly issuedEmitter = this.scope.own(new Emitter<HostCallRequest>());
  private readonly answeredEmitter = this.scope.own(new Emitter<HostCallRequest>());
  private readonly failedEmitter = this.scope.own(new Emitter<unknown>());
  private readonly shortfallEmitter = this.scope.own(new Emitter<number>());
  private stopFollowing = () => {};

  /** The running request. */
  readonly asked: ReadonlySignal<HostCallRequest | null> = this.askedHolder;
  readonly busy = computed(() => this.askedHolder.value !== null);
  /** Time left for the host to answer; null without a request. */
  readonly secondsLeft: ReadonlySignal<number | null> = computed(() => {
    const state = this.askedHolder.value?.request.state.value;
    return state?.kind === 'waiting' ? state.secondsLeft.value : null;
  });
  /** The request has reached the host. */
  readonly issued: Events<HostCallRequest> = this.issuedEmitter;
  /** The host has accepted the call. */
  readonly answered: Events<HostCallRequest> = this.answeredEmitter;
  /** The request failed. The error has a message for the person. */
  readonly failed: Events<unknown> = this.failedEmitter;
  /** The person has too few coins for a call; the value is the amount needed. */
  readonly shortfall: Events<number> = this.shortfallEmitter;

  constructor(private readonly calls: Pick<CallService, 'runTimedRequest'>) {
    this.scope.own(() => this.cancelCallRequest());
  }

  startCallRequest(asked: HostCallRequest): void {
    const { offer, withVideo } = asked;
    if (this.askedHolder.peek() || this.scope.released) return;
    const request = this.calls.runTimedRequest({ entryId: offer.calleeId, withVideo });
    this.askedHolder.value = { ...asked, request };
    this.stopFollowing = request.state.subscribe((state) => this.follow(asked, state));
  }

  cancelCallRequest(): void {
    const running = this.askedHolder.peek();
    if (running) logOperationResult(running.run);
    this.end();
  }

  release(): void {
    this.scope.release();
  }

  private follow(asked: HostCallRequest, state: TimedRequestState): void {
    if (state.kind === 'answered') {
      this.end();
      this.answeredEmitter.emit(asked);
      return;
    }
    if (state.kind === 'waiting') this.issuedEmitter.emit(asked);
    // The notice is short: the host's own reason for declining does not fit.
    const failure = callFailureOf(state.kind === 'declined' ? { ...state, reason: null } : state);
    if (failure === null) return;
    logOperationResult(asked.run, failure);
    this.end();
    if (isTooFewCoins(failure)) this.shortfallEmitter.emit(coinsForCall(asked.offer));
    this.failedEmitter.emit(failure);
  }

  private end(): void {
    this.stopFollowing();
    this.askedHolder.peek()?.request.release();
    this.askedHolder.value = null;
  }
}
