import { ValueHolder } from '#core/value_holder.ts';
import { type LogRecord, Telemetry } from '#telemetry/telemetry.ts';
import { recordKeys, reportKeys } from '#telemetry/wire.ts';

const leftOut: readonly string[] = [...Object.values(recordKeys), reportKeys.tag, reportKeys.order];

/**
 * Telemetry for tests, switched on: `records` holds the reports, without the fields that every record has.
 * An invalid event throws where it is reported.
 *
 *     expect(telemetry.records).toEqual([{ event: 'chat_opened' }]);
 */
export class RecordedTelemetry extends Telemetry {
  readonly records: LogRecord[];

  constructor() {
    const records: LogRecord[] = [];
    super({
      sink: { add: (record) => records.push(ownPart(record)), start: () => {} },
      appTag: 'test',
      network: new ValueHolder('wifi'),
      onInvalid: (message) => {
        throw new Error(message);
      },
    });
    this.records = records;
    this.enableReportingOnce();
    records.length = 0;
  }

  /** Returns the records so far and forgets them. */
  take(): LogRecord[] {
    return this.records.splice(0);
  }
}

function ownPart(record: LogRecord): LogRecord {
  return Object.fromEntries(Object.entries(record).filter(([key]) => !leftOut.includes(key)));
}
