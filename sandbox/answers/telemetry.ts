import { deviceReportWire as wire } from '#telemetry/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';

export const telemetryAnswers: AnswersOf = () => ({
  /** An installation tells of itself, whether or not somebody is signed in. */
  [wire.path]({ params }) {
    for (const key of [wire.deviceId, wire.platform]) params.text(key);
  },
});
