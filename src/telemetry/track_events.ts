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
 * Events without a duration, reported at once. Anything with several steps (a visit, a purchase, a call) is a
 * track run instead.
 */
const trackEventSpecs = {
  start: { required: [], optional: ['launchSource'] },
  pageView: { required: ['page'], optional: ['previousPage'] },
  /** Paid content showed its price. */
  offerShown: { required: ['contentKind', 'contentId', 'price'], optional: ['priceKind', 'source'] },
  bannerTap: { required: ['entry', 'scene'], optional: [] },
  /** Someone tapped a greeting in a room; `sent` is false when it came too soon after the last one. */
  greeting: { required: ['entry', 'sent'], optional: [] },
  roomControl: { required: ['control'], optional: ['taps'] },
  chatOpened: { required: [], optional: ['contentId', 'source'] },
  messageSent: { required: ['messageKey', 'outcome'], optional: ['failure'] },
  /** Someone followed or unfollowed a person; `source` says which. */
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

/** The fields of one kind of event. An event without a required field does not compile. */
export type EventFields<K extends TrackEventKind> = RequiredFields<
  (typeof trackEventSpecs)[K]['required'][number]
> &
  TrackFields<(typeof trackEventSpecs)[K]['optional'][number]>;

/** Describes what is wrong with an event; null when it is valid. */
export function validateTrackEvent(kind: TrackEventKind, fields: TrackFields): string | null {
  const { required, optional }: TrackFieldSpec = trackEventSpecs[kind];
  const name = eventNames[kind];
  return checkFieldSet(name, fields, required, [...required, ...optional]) ?? checkFieldValues(name, fields);
}
