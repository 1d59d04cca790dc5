import { Countdown } from '#core/countdown.ts';
import { delay } from '#core/delay.ts';
import { decodeJsonMap, requiredInt } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { takeWindowLock } from '#core/window_lock.ts';
import { askOnce, type Gateway, isRefusal, type ShortCall } from '#net/gateway.ts';
import { type PushedMessages, pushKinds } from '../pushed_messages.ts';
import { type CallReply, readCallReply } from './call_reply.ts';
import { keepAlive } from './keep_alive.ts';
import { callWire as wire } from './wire.ts';

export interface TimedRequestServices {
  readonly gateway: Gateway;
  readonly pushes: Pick<PushedMessages, 'listen'>;
  /** Milliseconds since 1970 by the service's clock. */
  serverTime(): Promise<number>;
  /** See `core/window_lock.ts`. */
  readonly takeWindowLock: typeof takeWindowLock;
}

interface TimedRequestActions {
  /** Called when the list of people to call is out of date. */
  onListChanged(): void;
  /** Called before the state tells it. */
  onAnswered(request: TimedRequest): void;
  /** Sends a message to the service until it has arrived. */
  inform(call: ShortCall): void;
}

export interface TimedRequestOptions {
  /** The `id` of the `CallEntryRecord` to call. */
  readonly entryId: number;
  readonly withVideo: boolean;
  /** Waits before sending anything, for a view that fades in first. */
  readonly delayMs?: number;
}

export type TimedRequestState =
  | { readonly kind: 'opening' }
  | { readonly kind: 'waiting'; readonly secondsLeft: ReadonlySignal<number> }
  | CallReply
  | { readonly kind: 'timedOut' }
  /** The person has begun another request meanwhile, perhaps in another window. */
  | { readonly kind: 'replaced' }
  | { readonly kind: 'failed'; readonly error: unknown };

/** Held by the window with the open request. */
const REQUEST_LOCK = 'call request';

/** One request for a call. Ends with a reply, at its deadline or when released. */
export class TimedRequest {
  private readonly scope = new Scope();
  private readonly stateHolder = new ValueHolder<TimedRequestState>({ kind: 'opening' });
  /** Distinguishes this request from others to the same person. */
  private readonly key = crypto.randomUUID();
  /** The other person has replied, or the service has refused the request. */
  private settled = false;

  readonly state: ReadonlySignal<TimedRequestState> = this.stateHolder;

  get entryId(): number {
    return this.options.entryId;
  }

  constructor(
    private readonly services: TimedRequestServices,
    private readonly options: TimedRequestOptions,
    private readonly actions: TimedRequestActions,
  ) {
    this.scope.own(
      services.pushes.listen(pushKinds.callEnded, readCallReply, (reply) => reply && this.take(reply)),
    );
    // One request at a time in all windows: if two were accepted, there would be two calls.
    services.takeWindowLock(REQUEST_LOCK, this.scope.signal, () => this.replace());
    this.run().catch((error) => this.fail(error));
  }

  /** Withdraws the request if it is still open. */
  release(): void {
    this.scope.release();
    this.stateHolder.release();
  }

  /** Also withdraws an answered request: the answer may have been to an earlier one. */
  withdraw(): void {
    this.actions.inform({ path: wire.closePath, params: { [wire.key]: this.key } });
  }

  private async run(): Promise<void> {
    const { entryId, withVideo, delayMs = 0 } = this.options;
    await delay(delayMs, this.scope.signal);
    this.scope.own(() => this.withdrawIfOpen());
    const opening = askOnce(
      this.services.gateway,
      {
        path: wire.openPath,
        params: { [wire.key]: this.key, [wire.id]: entryId, [wire.withVideo]: withVideo },
      },
      (data) => {
        const opened = decodeJsonMap(data);
        return {
          deadlineMs: requiredInt(opened, wire.deadline) * 1000,
          aliveMs: Math.max(1, requiredInt(opened, wire.aliveInterval)) * 1000,
        };
      },
    );
    const { deadlineMs, aliveMs } = await opening.finally(() => {
      if (this.scope.released) this.withdrawIfOpen(); // again: the first withdrawal may have overtaken the request
    });
    const left = deadlineMs - (await this.services.serverTime());
    if (this.scope.released) return;

    if (left <= 0) return this.end({ kind: 'timedOut' });
    const countdown = this.scope.own(new Countdown(left, () => this.end({ kind: 'timedOut' })));
    this.stateHolder.value = { kind: 'waiting', secondsLeft: countdown.secondsLeft };
    keepAlive(this.scope, this.services.gateway, aliveMs);
  }

  private withdrawIfOpen(): void {
    if (!this.settled) this.withdraw();
  }

  private replace(): void {
    if (this.scope.released) return;
    this.stateHolder.value = { kind: 'replaced' };
    this.scope.release();
  }

  private take(reply: CallReply): void {
    if (reply.kind === 'unavailable') this.actions.onListChanged();
    if (reply.entryId !== this.options.entryId) return;
    this.settled = true;
    if (reply.kind === 'answered') this.actions.onAnswered(this);
    this.end(reply);
  }

  private fail(error: unknown): void {
    if (this.scope.released) return;
    if (isRefusal(error)) {
      this.settled = true;
      this.actions.onListChanged();
    }
    this.end({ kind: 'failed', error });
  }

  private end(state: TimedRequestState): void {
    this.stateHolder.value = state;
    this.scope.release();
  }
}
