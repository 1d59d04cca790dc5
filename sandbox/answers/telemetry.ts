import { deviceReportWire as wire } from '#telemetry/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';

export const telemetryAnswers: AnswersOf = () => ({
  /** The report of an installation, which needs no session. */
  [wire.path]({ params }) {
    for (const key of [wire.deviceId, wire.platform]) params.text(key);
  },
});
