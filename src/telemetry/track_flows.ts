import type { TrackFieldName } from './track_fields.ts';
import type { flowNames, resultNames, stageNames } from './wire.ts';

export type TrackStage = keyof typeof stageNames;
export type TrackResult = keyof typeof resultNames;

export interface TrackFlowRule {
  /** The order of the flow's stages. A run can only go on to an equal or higher one. */
  readonly orders: Readonly<Partial<Record<TrackStage, number>>>;
  readonly fields: readonly TrackFieldName[];
  readonly required: Readonly<Partial<Record<TrackStage, readonly TrackFieldName[]>>>;
}

/** Stages that end a run. Only they report its result. */
export const terminalStages: readonly TrackStage[] = ['end', 'leave'];

const content = ['contentKind', 'contentId'] as const;
const purchase = ['payment', 'currency', 'coins', 'paymentMethod'] as const;
const unlock = [...content, 'unlockKind', 'price'] as const;

/**
 * What people do in several steps. Open a run, report its steps as they happen, finish it once:
 *
 *     const run = telemetry.openTrackRun('gift', { fields: { giftId, giftPrice, giftCount } });
 *     run.reportStep('start');
 *     run.finish('success', { durationMs });
 *
 * When a run continues on another screen, each screen opens it with the same key. For example, a list passes
 * `run.key` to the room that it opens. `measureLoadTime` does all three steps for a single request, and `Visits`
 * reports how long content was viewed.
 *
 * | flow       | begins with                        | continues with                          | ends with               |
 * | signIn     | start: the request is sent         |                                         | end                     |
 * | visit      | open: the person taps content      | play: the content is visible            | leave                   |
 * | purchase   | start: a payment page is requested | paymentPage: a general page replaces it | end: paid               |
 * | gift       | start                              |                                         | end                     |
 * | unlock     | start                              |                                         | end                     |
 * | call       | open: the person asks for a call   | connect: the other one's media arrives  | end; leave after a call |
 * | share      | start: the sheet opens             |                                         | end                     |
 * | publishing | start: the upload begins           | uploaded, create: the clip is created   | end                     |
 */
export const trackFlowTable = {
  signIn: {
    orders: { start: 10, end: 20 },
    fields: ['signInMethod', 'newAccount', 'failure'],
    required: { start: ['signInMethod'] },
  },
  visit: {
    orders: { open: 10, play: 20, leave: 30 },
    fields: [...content, 'episode', 'source', 'position', 'leaveReason'],
    required: { open: content, play: content, leave: content },
  },
  purchase: {
    orders: { start: 10, paymentPage: 20, end: 30 },
    fields: [...purchase, 'failure'],
    required: { start: purchase },
  },
  gift: {
    orders: { start: 10, end: 20 },
    fields: [
      'giftId',
      'giftPrice',
      'giftCount',
      'priceKind',
      'roomId',
      'receiverCount',
      'source',
      'scene',
      'failure',
    ],
    required: { start: ['giftId', 'giftPrice', 'giftCount'] },
  },
  unlock: {
    orders: { start: 10, end: 20 },
    fields: [...unlock, 'failure'],
    required: { start: unlock },
  },
  call: {
    orders: { open: 10, connect: 20, end: 30, leave: 30 },
    fields: ['calleeId', 'scene', 'price', 'callFailure', 'endReason', 'failure'],
    required: { open: ['calleeId'], connect: ['calleeId'], end: ['calleeId'], leave: ['calleeId'] },
  },
  share: {
    orders: { start: 10, end: 20 },
    fields: [...content, 'scene', 'failure'],
    required: {},
  },
  publishing: {
    orders: { start: 10, uploaded: 20, create: 30, end: 40 },
    fields: [...content, 'failure'],
    required: {},
  },
} as const satisfies Record<keyof typeof flowNames, TrackFlowRule>;

export type TrackFlow = keyof typeof trackFlowTable;
