import { effect } from '@preact/signals-core';
import { ageFromNow } from '#core/age.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { Datagrams, Lifecycle } from '#platform/platform.ts';
import { splitHostPort } from './host_address.ts';
import { computeNtpClockOffset, encodeNtpRequest, isNtpReplyTo } from './ntp_packet.ts';

const NTP_PORT = 123;
const REPLY_TIMEOUT_MS = 5000;
const CHECK_INTERVAL_MS = 5000;
const MAX_TRIES_AFTER_JUMP = 10;
/** More than two clocks drift apart between two measurements. */
const MAX_DRIFT_MS = 2000;

/** Jumps when the device's clock is set, and when the page's own clock stopped while the device slept. */
const clockGap = () => Date.now() - performance.now();

/** When an answer of the service was written. */
export interface AnswerDate {
  /** Milliseconds since 1970, rounded down to a whole second. */
  readonly time: number;
  /** Milliseconds since the question was sent. */
  readonly age: number;
}

/**
 * The service's time, by NTP. Measured at the start, when the application returns to the foreground and after
 * the device's clock was set; the first server to reply counts. Many networks block time servers: until one replies,
 * the dates of the service's answers count, and before the first answer the device's clock.
 */
export class NtpTimeService {
  private readonly scope = new Scope();
  private readonly offsetMsHolder = new ValueHolder<number | null>(null);
  private readonly startedAt = Date.now();
  private readonly sinceStart = ageFromNow();
  private syncCount = 0;
  /** The clock gap when a time server replied last; undefined before that, and after a jump since. */
  private gap: number | undefined;
  private syncResult: Promise<number> = Promise.resolve(0);

  /** How far the service's clock is ahead of the device's; null when unknown. */
  readonly offsetMs: ReadonlySignal<number | null> = this.offsetMsHolder;

  constructor(
    private readonly datagrams: Datagrams,
    lifecycle: Pick<Lifecycle, 'state'>,
    /** The time servers, as `host:port`. */
    private readonly servers: readonly string[],
  ) {
    this.syncClockWithNtpServers();
    let last = lifecycle.state.peek();
    this.scope.own(
      effect(() => {
        const state = lifecycle.state.value;
        if (state === 'resumed' && last !== 'resumed') this.syncClockWithNtpServers();
        last = state;
      }),
    );
    this.scope.every(CHECK_INTERVAL_MS, () => this.measureAfterJump());
  }

  /** Milliseconds since 1970 by the service's clock. A view that reads it updates when the clock is corrected. */
  readonly currentServerTime = (): number => Math.round(this.deviceTime() + (this.offsetMsHolder.value ?? 0));

  /** Like `currentServerTime`, but waits for the first measurement if nothing is known yet. */
  async serverTime(): Promise<number> {
    this.measureAfterJump();
    if (this.offsetMsHolder.peek() === null) await this.syncResult;
    return this.currentServerTime();
  }

  /**
   * Corrects the clock by the date of an answer, unless a time server has replied. A date has whole seconds and says
   * nothing about the way, so it only limits the time on both sides. The clock moves no further than to that limit:
   * with every answer it becomes more exact. It is never behind the date of an answer, so what the person writes comes
   * after what they have read.
   */
  followAnswer({ time, age }: AnswerDate): void {
    this.measureAfterJump();
    if (this.gap !== undefined) return;
    const least = time - this.deviceTime();
    const most = least + 1000 + age;
    const offset = this.offsetMsHolder.peek() ?? least;
    this.offsetMsHolder.value = Math.min(Math.max(offset, least), most);
  }

  syncClockWithNtpServers(): Promise<number> {
    const number = ++this.syncCount;
    this.syncResult = this.measure().then((offset) => {
      if (offset !== null && number === this.syncCount) {
        this.offsetMsHolder.value = offset;
        this.gap = clockGap();
      }
      return offset ?? this.offsetMsHolder.peek() ?? 0;
    });
    return this.syncResult;
  }

  release(): void {
    this.scope.release();
    this.offsetMsHolder.release();
  }

  /** The time by the device's clock. Goes on when that is set back. */
  private readonly deviceTime = () => this.startedAt + this.sinceStart();

  private measureAfterJump(): void {
    if (this.gap === undefined || Math.abs(clockGap() - this.gap) < MAX_DRIFT_MS) return;
    this.gap = undefined;
    const measure = async () => {
      await this.syncClockWithNtpServers();
      if (this.gap === undefined) throw new Error('no time server has answered');
    };
    retryLoad(measure, { signal: this.scope.signal, tries: MAX_TRIES_AFTER_JUMP }).catch(() => {}); // tried again at the next return
  }

  private async measure(): Promise<number | null> {
    const queries = this.scope.own(new Scope());
    try {
      return await new Promise((resolve) => {
        queries.own(() => resolve(null));
        queries.after(REPLY_TIMEOUT_MS, () => resolve(null));
        for (const server of this.servers) {
          queryNtpServer(this.datagrams, server, this.deviceTime, queries).then(resolve, () => {}); // another server may reply
        }
      });
    } finally {
      this.scope.drop(queries);
    }
  }
}

/** Measures the offset in milliseconds at one server. The socket closes with the scope. */
async function queryNtpServer(
  datagrams: Datagrams,
  server: string,
  deviceTime: () => number,
  scope: Scope,
): Promise<number> {
  const { host, port } = splitHostPort(server, NTP_PORT);
  const address = await datagrams.lookUp(host);
  const socket = scope.own(await datagrams.open());
  const request = encodeNtpRequest(deviceTime());
  return new Promise((resolve, reject) => {
    scope.own(
      socket.received.listen((datagram) => {
        const expected = datagram.address === address && datagram.port === port;
        if (expected && isNtpReplyTo(request, datagram.bytes)) {
          resolve(computeNtpClockOffset(datagram.bytes, deviceTime()));
        }
      }),
    );
    socket.send({ bytes: request, address, port }).catch(reject);
  });
}
