import { RateGate } from '#core/rate_gate.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import { reportKeys } from '#telemetry/wire.ts';
import { realtimeLogWire } from './wire.ts';

const DROP_REPORT_INTERVAL_MS = 10_000;

interface RealtimeEvent {
  /** A fixed text of the application, never part of a pushed message. */
  readonly message: string;
  readonly channel?: string;
  readonly code?: number;
}

/** Reports the events and errors of the connection. */
export class RealtimeLog {
  private readonly gate = new RateGate(DROP_REPORT_INTERVAL_MS);
  private dropped = 0;

  constructor(private readonly telemetry: Pick<Telemetry, 'sendTelemetryKeyValue'>) {}

  logRealtimeEvent({ message, channel, code }: RealtimeEvent): void {
    this.telemetry.sendTelemetryKeyValue('realtime', {
      [reportKeys.message]: message,
      [reportKeys.code]: code ?? null,
      [realtimeLogWire.channel]: channel ?? null,
    });
  }

  /** Counts a dropped message. Combines many drops into few reports. */
  drop(reason: string): void {
    this.dropped++;
    if (this.gate.pass()) this.logRealtimeEvent({ message: `dropped: ${reason}`, code: this.dropped });
  }
}
