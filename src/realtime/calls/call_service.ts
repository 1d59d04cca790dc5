import { PagedList } from '#core/paged_list.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { type CallEntryRecord, readCallEntryRecord } from './call_entry.ts';
import { type CallServices, TimedRequest, type TimedRequestOptions } from './timed_request.ts';
import { callWire as wire } from './wire.ts';

const PAGE_SIZE = 20;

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

  /** Whether the person is in a call. They would pay for a second one as well. */
  get inCall(): boolean {
    return this.running > 0;
  }

  constructor(private readonly services: CallServices) {}

  /**
   * Requests a call and waits for the reply. The request ends at its deadline, when it is released or when
   * another one begins.
   */
  runTimedRequest(options: TimedRequestOptions): TimedRequest {
    this.latest?.replace();
    this.latest = new TimedRequest(this.services, options, () => void this.entries.refresh());
    return this.latest;
  }

  /** Called when a call begins. Returns the function to call at its end. */
  enterCall(): () => void {
    this.running++;
    return () => {
      this.running--;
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
