import { PagedList } from '#core/paged_list.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { type CallEntryRecord, readCallEntryRecord } from './call_entry.ts';
import { TimedRequest, type TimedRequestOptions, type TimedRequestServices } from './timed_request.ts';
import { callWire as wire } from './wire.ts';

interface CallServices extends TimedRequestServices {
  readonly settings: Pick<SettingsStore, 'readInt' | 'write'>;
}

const PAGE_SIZE = 20;
/** Other windows learn this often that a call goes on. They learn its end, unless the window has crashed. */
const TELL_EVERY_MS = 10_000;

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

  /** Called when the call of an answered request could not be joined. The request may still be open. */
  withdrawAnswered(entryId: number): void {
    if (this.latest?.entryId === entryId) this.latest.withdraw();
  }

  /** Whether the person is in a call in any window. They would pay for a second one as well. */
  async isInCall(): Promise<boolean> {
    const until = await this.services.settings.readInt(SettingKey.inCallUntil);
    return this.inCall || Date.now() < (until ?? 0);
  }

  /** Called when a call begins. Returns the function to call at its end. */
  enterCall(): () => void {
    const { settings } = this.services;
    const tell = () => void settings.write(SettingKey.inCallUntil, Date.now() + 2 * TELL_EVERY_MS);
    const timer = setInterval(tell, TELL_EVERY_MS);
    tell();
    this.running++;
    return () => {
      this.running--;
      clearInterval(timer);
      void settings.write(SettingKey.inCallUntil, null);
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
