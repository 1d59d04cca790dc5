import type { AnswersOf } from '../gateway/answers.ts';

/** Every feature's answers. */
export const allAnswers: readonly AnswersOf[] = [];
