import { computed } from '@preact/signals-core';
import { isTooFewCoins } from '#account/too_few_coins.ts';
import { Emitter, type Events } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { CallOffer } from '#data/room_detail.ts';
import { coinsForCall } from '#realtime/calls/call_entry.ts';
import { callFailureOf } from '#realtime/calls/call_failure.ts';
import type { CallService } from '#realtime/calls/call_service.ts';
import type { TimedRequest, TimedRequestState } from '#realtime/calls/timed_request.ts';
import { logOperationResult } from '#telemetry/reports.ts';
import type { TrackRun } from '#telemetry/track_run.ts';

interface HostCallRequest {
  readonly offer: CallOffer;
  readonly withVideo: boolean;
  /** The report of the call, which began with the person's tap. */
  readonly run: TrackRun<'call'>;
}

interface Running extends HostCallRequest {
  readonly request: TimedRequest;
}

/** Asks the host of a room for a call. The person stays in the room meanwhile, and may ask one at a time. */
export class CallRequestController {
  private readonly scope = new Scope();
  private readonly running = this.scope.own(new ValueHolder<Running | null>(null));
  private readonly begun = this.scope.own(new Emitter<HostCallRequest>());
  private readonly taken = this.scope.own(new Emitter<HostCallRequest>());
  private readonly refused = this.scope.own(new Emitter<unknown>());
  private readonly lacking = this.scope.own(new Emitter<number>());
  private stopFollowing = () => {};

  /** What the host is asked now. */
  readonly asked: ReadonlySignal<HostCallRequest | null> = this.running;
  readonly busy = computed(() => this.running.value !== null);
  /** Until the host must have answered; null before they are asked. */
  readonly secondsLeft: ReadonlySignal<number | null> = computed(() => {
    const state = this.running.value?.request.state.value;
    return state?.kind === 'waiting' ? state.secondsLeft.value : null;
  });
  /** The host has been asked. */
  readonly issued: Events<HostCallRequest> = this.begun;
  /** The host has picked up. */
  readonly answered: Events<HostCallRequest> = this.taken;
  /** There will be no call, for a reason with a message for the person. */
  readonly failed: Events<unknown> = this.refused;
  /** So many coins should be there for a call. */
  readonly shortfall: Events<number> = this.lacking;

  constructor(private readonly calls: Pick<CallService, 'runTimedRequest'>) {
    this.scope.own(() => this.cancelCallRequest());
  }

  startCallRequest(asked: HostCallRequest): void {
    const { offer, withVideo } = asked;
    if (this.running.peek() || this.scope.released) return;
    const request = this.calls.runTimedRequest({ entryId: offer.calleeId, withVideo });
    this.running.value = { ...asked, request };
    this.stopFollowing = request.state.subscribe((state) => this.follow(asked, state));
  }

  cancelCallRequest(): void {
    const running = this.running.peek();
    if (running) logOperationResult(running.run);
    this.end();
  }

  release(): void {
    this.scope.release();
  }

  private follow(asked: HostCallRequest, state: TimedRequestState): void {
    if (state.kind === 'answered') {
      this.end();
      this.taken.emit(asked);
      return;
    }
    if (state.kind === 'waiting') this.begun.emit(asked);
    // The notice has room for few words: what a host writes when declining is not shown.
    const failure = callFailureOf(state.kind === 'declined' ? { ...state, reason: null } : state);
    if (failure === null) return;
    logOperationResult(asked.run, failure);
    this.end();
    if (isTooFewCoins(failure)) this.lacking.emit(coinsForCall(asked.offer));
    this.refused.emit(failure);
  }

  private end(): void {
    this.stopFollowing();
    this.running.peek()?.request.release();
    this.running.value = null;
  }
}
