/*
 * Moves records from memory through a stored queue to the log service. Adding starts a short
 * timer, after which the collected records are written to the queue together with the device's
 * facts; once started, a delayed loop sends the oldest batch until none is left. A batch leaves
 * the queue only after the service has taken or refused it, so it is sent again after a failure or
 * a restart. The scope holds the timers, and its release ends the loop.
 */
import { Scope } from '#core/scope.ts';
import type { Platform } from '#platform/platform.ts';
import type { LogQueue } from './log_queue.ts';
import type { LogService, SendOutcome } from './log_service.ts';
import type { SessionConfigStore } from './session_config_store.ts';
import type { LogRecord, LogSink } from './telemetry.ts';

/** Records of this time are lost when the application is killed. */
const STORE_AFTER_MS = 100;
/**
 * Serves as the delay that gathers records for sending, as the first pause after a failure and as
 * the wait before storing is tried again.
 */
const SEND_AFTER_MS = 2000;
const BATCH_SIZE = 100;
const MAX_PAUSE_MS = 5 * 60_000;
/** The limit for records in memory while they cannot be stored. */
const MAX_WAITING_RECORDS = 1000;

/**
 * Delivers records to the log service across network failures and restarts. Adding a record only appends it to
 * a list.
 */
export class LogDelivery implements LogSink {
  private readonly scope = new Scope();
  private fresh: LogRecord[] = [];
  private started = false;
  private sendingSoon = false;
  private sending = false;

  constructor(
    private readonly queue: Pick<LogQueue, 'add' | 'next' | 'remove'>,
    private readonly service: Pick<LogService, 'send'>,
    private readonly facts: Pick<SessionConfigStore, 'gathered' | 'recordFacts'>,
    private readonly platform: Pick<Platform, 'lifecycle' | 'connectivity'>,
  ) {
    this.scope.own(
      platform.lifecycle.state.subscribe((state) => {
        if (state !== 'resumed') void this.store();
      }),
    );
  }

  add(record: LogRecord): void {
    this.fresh.push(record);
    // Only the first record starts the timer and later ones join it: 50 records within 100 ms
    // become one write.
    if (this.fresh.length === 1) this.storeAfter(STORE_AFTER_MS);
  }

  start(): void {
    this.started = true;
    this.scheduleSending();
  }

  release(): void {
    void this.store();
    this.scope.release();
  }

  private storeAfter(ms: number): void {
    this.scope.after(ms, () => void this.store());
  }

  private async store(): Promise<void> {
    await this.facts.gathered; // the first records are created before the device is known
    // Read after the wait, so records added meanwhile are included. No `await` stands between this
    // and the reset below, so overlapping calls cannot take the same records.
    const records = this.fresh;
    if (records.length === 0) return;
    this.fresh = [];
    const facts = this.facts.recordFacts.peek();
    try {
      await this.queue.add(records.map((record) => JSON.stringify({ ...record, ...facts })));
      this.scheduleSending();
    } catch {
      // Failed records go back in front, which keeps the order. With 100 of them and 950 newer
      // ones, the oldest 50 are dropped.
      this.fresh = [...records, ...this.fresh].slice(-MAX_WAITING_RECORDS);
      this.storeAfter(SEND_AFTER_MS);
    }
  }

  private scheduleSending(): void {
    if (!this.started || this.sendingSoon) return;
    this.sendingSoon = true;
    this.scope.after(SEND_AFTER_MS, () => {
      // Cleared before sending, so that records stored during a send can set a new timer. A loop
      // that is still running then needs no second one, because it reads until the queue is empty.
      this.sendingSoon = false;
      if (!this.sending) void this.sendAll();
    });
  }

  private async sendAll(): Promise<void> {
    this.sending = true;
    let pauseMs = SEND_AFTER_MS;
    while (!this.scope.released) {
      const outcome = await this.sendNext().catch(() => 'later' as const);
      if (outcome === 'none') break;
      if (outcome === 'later') await this.pause(pauseMs);
      // Grows from 2 s over 4 and 8 up to 256 s, then stays at 300 s; a batch that was taken or
      // refused resets it to 2 s.
      pauseMs = outcome === 'later' ? Math.min(pauseMs * 2, MAX_PAUSE_MS) : SEND_AFTER_MS;
    }
    this.sending = false;
  }

  private async sendNext(): Promise<SendOutcome | 'none'> {
    const batch = await this.queue.next(BATCH_SIZE);
    if (!batch) return 'none';
    const outcome = await this.service.send(batch.records, this.scope.signal);
    if (outcome === 'later') return outcome;
    // Comes after the answer: if the application stops in between, the batch is sent twice rather
    // than lost.
    await this.queue.remove(batch);
    return outcome;
  }

  /** Waits, but ends early when the network returns. */
  private pause(ms: number): Promise<void> {
    return new Promise((resolve) => {
      const pause = this.scope.own(new Scope());
      const end = () => this.scope.drop(pause);
      // The promise resolves when this inner scope ends, so the timer and the network share one
      // way out, which also removes the other of the two.
      pause.own(resolve);
      pause.own(this.platform.connectivity.restored.listen(end));
      pause.after(ms, end);
    });
  }
}
