import type { AnswersOf } from '../gateway/answers.ts';
import { accountAnswers } from './account.ts';
import { assetAnswers } from './assets.ts';
import { callAnswers } from './calls.ts';
import { chatAnswers } from './chat.ts';
import { feedAnswers } from './feed.ts';
import { inboxAnswers } from './inbox.ts';
import { itemAnswers } from './items.ts';
import { peopleAnswers } from './people.ts';
import { pictureAnswers } from './pictures.ts';
import { profileAnswers } from './profile.ts';
import { realtimeAnswers } from './realtime.ts';
import { roomAnswers } from './rooms.ts';
import { searchAnswers } from './search.ts';
import { seriesAnswers } from './series.ts';
import { seriesViewingAnswers } from './series_viewing.ts';
import { settingsAnswers } from './settings.ts';
import { signInAnswers } from './sign_in.ts';
import { telemetryAnswers } from './telemetry.ts';
import { uploadAnswers } from './uploads.ts';
import { walletAnswers } from './wallet.ts';

/** The answers of all features. */
export const allAnswers: readonly AnswersOf[] = [
  accountAnswers,
  assetAnswers,
  callAnswers,
  chatAnswers,
  feedAnswers,
  inboxAnswers,
  itemAnswers,
  peopleAnswers,
  pictureAnswers,
  profileAnswers,
  realtimeAnswers,
  roomAnswers,
  searchAnswers,
  seriesAnswers,
  seriesViewingAnswers,
  settingsAnswers,
  signInAnswers,
  telemetryAnswers,
  uploadAnswers,
  walletAnswers,
];
