import { PagedList } from '#core/paged_list.ts';
import { holdWindowLock, isWindowLockHeld } from '#core/window_lock.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { type CallEntryRecord, readCallEntryRecord } from './call_entry.ts';
import { TimedRequest, type TimedRequestOptions, type TimedRequestServices } from './timed_request.ts';
import { callWire as wire } from './wire.ts';

const PAGE_SIZE = 20;
/** Held by the window with the call. */
const CALL_LOCK = 'call';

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

  private latest: TimedRequest | undefined;
  private running = 0;

  /** Whether the person is in a call in this window. */
  get inCall(): boolean {
    return this.running > 0;
  }

  constructor(private readonly services: TimedRequestServices) {}

  /**
   * Requests a call and waits for the reply. The request ends at its deadline, when it is released or when
   * another one begins.
   */
  runTimedRequest(options: TimedRequestOptions): TimedRequest {
    this.latest?.replace();
    this.latest = new TimedRequest(this.services, options, () => void this.entries.refresh());
    return this.latest;
  }

  /** Called when the call of an answered request could not be joined. The request may still be open. */
  withdrawAnswered(entryId: number): void {
    if (this.latest?.entryId === entryId) this.latest.withdraw();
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
    this.entries.release();
  }
}
