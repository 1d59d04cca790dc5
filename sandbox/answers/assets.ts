/*
 * Answers the base path request with the address where the media assets are served.
 */
import { assetRequests as wire } from '#shared/remote_assets/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';

export const assetAnswers: AnswersOf = ({ world }) => ({
  [wire.basePath]: () => ({ [wire.baseUrl]: world.media.assetsUrl }),
});
