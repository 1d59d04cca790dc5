import type { AnswersOf } from '../gateway/answers.ts';
import { telemetryAnswers } from './telemetry.ts';

/** Every feature's answers. */
export const allAnswers: readonly AnswersOf[] = [telemetryAnswers];
