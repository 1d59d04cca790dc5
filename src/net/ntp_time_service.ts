import { effect } from '@preact/signals-core';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { Datagrams, Lifecycle } from '#platform/platform.ts';
import { splitHostPort } from './host_address.ts';
import { computeNtpClockOffset, encodeNtpRequest, isNtpReplyTo } from './ntp_packet.ts';

const NTP_PORT = 123;
const LONGEST_WAIT_MS = 5000;
const CHECK_MS = 5000;
const TRIES_AFTER_JUMP = 10;
/** Further apart than two clocks come by themselves between two measurements. */
const DRIFT_MS = 2000;

/** Jumps when the device's clock is set, and when the page's own stood still while the device slept. */
const clockGap = () => Date.now() - performance.now();

/**
 * The service's time. It is measured at the start, whenever the application comes back to the front and
 * after the device's clock was set; the first time server to answer counts. Without an answer the last
 * measurement holds, and before the first one the device's clock must do.
 */
export class NtpTimeService {
  private readonly scope = new Scope();
  private readonly offsetMsHolder = new ValueHolder<number | null>(null);
  private syncCount = 0;
  /** At the last measurement; nothing since a jump that has not been measured yet. */
  private gap: number | undefined;
  private syncResult: Promise<number> = Promise.resolve(0);

  /** How far the service's clock is ahead of the device's, null when it is not known. */
  readonly offsetMs: ReadonlySignal<number | null> = this.offsetMsHolder;

  constructor(
    private readonly datagrams: Datagrams,
    lifecycle: Pick<Lifecycle, 'state'>,
    /** `host:port` of each time server. */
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
    this.scope.every(CHECK_MS, () => this.measureAfterJump());
  }

  /** Milliseconds since 1970 by the service's clock. A view that shows it follows a corrected clock. */
  readonly currentServerTime = (): number => Date.now() + (this.offsetMsHolder.value ?? 0);

  /** The same once the running measurement has ended. */
  async serverTime(): Promise<number> {
    this.measureAfterJump();
    const offset = await this.syncResult;
    return Date.now() + offset;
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

  private measureAfterJump(): void {
    if (this.gap === undefined || Math.abs(clockGap() - this.gap) < DRIFT_MS) return;
    this.gap = undefined;
    const measure = async () => {
      await this.syncClockWithNtpServers();
      if (this.gap === undefined) throw new Error('no time server has answered');
    };
    retryLoad(measure, { signal: this.scope.signal, tries: TRIES_AFTER_JUMP }).catch(() => {}); // the next return must do
  }

  private async measure(): Promise<number | null> {
    const queries = this.scope.own(new Scope());
    try {
      return await new Promise((resolve) => {
        queries.own(() => resolve(null));
        queries.after(LONGEST_WAIT_MS, () => resolve(null));
        for (const server of this.servers) {
          queryNtpServer(this.datagrams, server, queries).then(resolve, () => {}); // the others go on
        }
      });
    } finally {
      this.scope.drop(queries);
    }
  }
}

/** The offset in milliseconds by one server; its socket closes with the scope. */
async function queryNtpServer(datagrams: Datagrams, server: string, scope: Scope): Promise<number> {
  const { host, port } = splitHostPort(server, NTP_PORT);
  const address = await datagrams.lookUp(host);
  const socket = scope.own(await datagrams.open());
  const request = encodeNtpRequest(Date.now());
  return new Promise((resolve, reject) => {
    scope.own(
      socket.received.listen((datagram) => {
        const expected = datagram.address === address && datagram.port === port;
        if (expected && isNtpReplyTo(request, datagram.bytes)) {
          resolve(computeNtpClockOffset(datagram.bytes, Date.now()));
        }
      }),
    );
    socket.send({ bytes: request, address, port }).catch(reject);
  });
}
