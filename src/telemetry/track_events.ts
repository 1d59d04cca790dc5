import {
  checkFieldSet,
  checkFieldValues,
  type RequiredFields,
  type TrackFieldName,
  type TrackFields,
} from './track_fields.ts';
import { eventNames } from './wire.ts';

interface TrackFieldSpec {
  readonly required: readonly TrackFieldName[];
  readonly optional: readonly TrackFieldName[];
}

/**
 * Things that happen once and are told at once. What has a course (a visit, a purchase, a call) is a
 * track run instead.
 */
const trackEventSpecs = {
  start: { required: [], optional: ['launchSource'] },
  pageView: { required: ['page'], optional: ['previousPage'] },
  /** Paid content showed its price. */
  offerShown: { required: ['contentKind', 'contentId', 'price'], optional: ['priceKind', 'source'] },
  bannerTap: { required: ['entry', 'scene'], optional: [] },
  /** A greeting was tapped in a room; `sent` is false when it came too soon after the last. */
  greeting: { required: ['entry', 'sent'], optional: [] },
  roomControl: { required: ['control'], optional: ['taps'] },
  chatOpened: { required: [], optional: ['contentId', 'source'] },
  messageSent: { required: ['messageKey', 'outcome'], optional: ['failure'] },
  /** Following or no longer: which of them is the `source`. */
  follow: { required: ['contentId', 'outcome'], optional: ['failure', 'source'] },
  searchResults: { required: ['searchId', 'resultKind', 'resultCount'], optional: [] },
  searchResultTap: {
    required: ['searchId', 'resultKind', 'contentId'],
    optional: ['contentKind', 'position'],
  },
  feedLayout: { required: ['layout'], optional: [] },
  settingSwitch: { required: ['switchedTo'], optional: [] },
  background: { required: ['durationMs'], optional: [] },
} as const satisfies Record<keyof typeof eventNames, TrackFieldSpec>;

export type TrackEventKind = keyof typeof trackEventSpecs;

/** The fields of one kind of event, so that an event that lacks one does not compile. */
export type EventFields<K extends TrackEventKind> = RequiredFields<
  (typeof trackEventSpecs)[K]['required'][number]
> &
  TrackFields<(typeof trackEventSpecs)[K]['optional'][number]>;

/** What is wrong with an event, or null. */
export function validateTrackEvent(kind: TrackEventKind, fields: TrackFields): string | null {
  const { required, optional }: TrackFieldSpec = trackEventSpecs[kind];
  const name = eventNames[kind];
  return checkFieldSet(name, fields, required, [...required, ...optional]) ?? checkFieldValues(name, fields);
}
