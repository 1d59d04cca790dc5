import { RateGate } from '#core/rate_gate.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import { reportKeys } from '#telemetry/wire.ts';
import { realtimeLogWire } from './wire.ts';

const DROPS_TOLD_EVERY_MS = 10_000;

interface RealtimeEvent {
  /** What happened, in the application's own words: never something that was pushed. */
  readonly message: string;
  readonly channel?: string;
  readonly code?: number;
}

/** Tells of the connection and its troubles. */
export class RealtimeLog {
  private readonly gate = new RateGate(DROPS_TOLD_EVERY_MS);
  private dropped = 0;

  constructor(private readonly telemetry: Pick<Telemetry, 'sendTelemetryKeyValue'>) {}

  logRealtimeEvent({ message, channel, code }: RealtimeEvent): void {
    this.telemetry.sendTelemetryKeyValue('realtime', {
      [reportKeys.message]: message,
      [reportKeys.code]: code ?? null,
      [realtimeLogWire.channel]: channel ?? null,
    });
  }

  /** Counts a message that is not handed on. When many come, some reports stand for all of them. */
  drop(reason: string): void {
    this.dropped++;
    if (this.gate.pass()) this.logRealtimeEvent({ message: `dropped: ${reason}`, code: this.dropped });
  }
}
