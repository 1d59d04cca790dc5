import { PagedList } from '#core/paged_list.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { holdWindowLock, isWindowLockHeld } from '#core/window_lock.ts';
import { ask, isLasting, type ShortCall } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { type CallEntryRecord, readCallEntryRecord } from './call_entry.ts';
import { TimedRequest, type TimedRequestOptions, type TimedRequestServices } from './timed_request.ts';
import { callWire as wire } from './wire.ts';

const PAGE_SIZE = 20;
/** Takes a little more than a minute. After that the service has ended the call or request by itself. */
const TRIES = 7;
/** Held by the window with the call. */
const CALL_LOCK = 'call';
/** Held while the end of a call with this entry's owner may still be reported. */
const endLockOf = (entryId: number) => `end of call ${entryId}`;

/** The people whom the signed-in person can call, and the requests for a call. */
export class CallService {
  readonly entries = new PagedList<CallEntryRecord>({
    load: (position, signal) =>
      requestPageWithSize(this.services.gateway, {
        path: wire.entriesPath,
        position,
        size: PAGE_SIZE,
        readItem: readCallEntryRecord,
        signal,
      }),
    keyOf: ({ id }) => id,
  });

  private readonly scope = new Scope();
  /** The latest request that was answered. The next one may have begun. */
  private answered: TimedRequest | undefined;
  private running = 0;

  /** Whether the person is in a call in this window. */
  get inCall(): boolean {
    return this.running > 0;
  }

  constructor(private readonly services: TimedRequestServices) {}

  /**
   * Requests a call and waits for the reply. The request ends at its deadline, when it is released or when
   * another one begins, in this window or another.
   */
  runTimedRequest(options: TimedRequestOptions): TimedRequest {
    this.services.takeWindowLock(endLockOf(options.entryId), AbortSignal.abort(), () => {});
    return new TimedRequest(this.services, options, {
      onListChanged: () => void this.entries.refresh(),
      onAnswered: (request) => {
        this.answered = request;
      },
      inform: (call) => this.inform(call),
    });
  }

  /**
   * Informs the service about a call or request. Repeated until it arrives, because the network may be gone for a
   * while, but not after the person has signed out.
   */
  inform(call: ShortCall): void {
    const signal = AbortSignal.any([this.scope.signal, ...(call.signal ? [call.signal] : [])]);
    const send = () => ask(this.services.gateway, { ...call, signal });
    retryLoad(send, { signal, tries: TRIES, unless: isLasting }).catch(() => {}); // the service notices it by itself
  }

  /**
   * Reports the end of a call with this entry's owner. Returns the outcome of the first try. After a failure it is repeated
   * until it arrives, because the network may be gone for a while. Aborts the report when the person requests the next
   * call with them, in any window.
   */
  reportEnd<T>(entryId: number, report: (signal: AbortSignal) => Promise<T>): Promise<T> {
    const reporting = new AbortController();
    const stop = () => reporting.abort();
    this.services.takeWindowLock(endLockOf(entryId), reporting.signal, stop);
    const first = Promise.withResolvers<T>();
    const tell = () => {
      const told = report(reporting.signal); // one that is under way goes on when the person signs out
      first.resolve(told);
      return told;
    };
    const signal = AbortSignal.any([this.scope.signal, reporting.signal]);
    retryLoad(tell, { signal, tries: TRIES, unless: isLasting }).then(stop, stop); // the service notices it by itself
    return first.promise;
  }

  /** The request that led to the call with this entry's owner. If that call cannot be joined, it may still be open. */
  answeredRequest(entryId: number): Pick<TimedRequest, 'withdraw'> | undefined {
    return this.answered?.entryId === entryId ? this.answered : undefined;
  }

  /** Whether the person is in a call in any window. They would pay for a second one as well. */
  isInCall(): Promise<boolean> {
    return isWindowLockHeld(CALL_LOCK);
  }

  /** Called when a call begins. Returns the function to call at its end. */
  enterCall(): () => void {
    const call = new AbortController();
    holdWindowLock(CALL_LOCK, call.signal).catch(() => {}); // the call ended before that of another window
    this.running++;
    return () => {
      this.running--;
      call.abort();
    };
  }

  replaceListItemById(id: number, isLive: boolean): void {
    if (!this.entries.state.peek().items.some((entry) => entry.id === id && entry.isLive !== isLive)) return;
    this.entries.change((entries) =>
      entries.map((entry) => (entry.id === id ? { ...entry, isLive } : entry)),
    );
  }

  release(): void {
    this.scope.release();
    this.entries.release();
  }
}
