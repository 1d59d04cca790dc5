import { enumeration } from '#core/enumeration.ts';
import { fieldKeys } from './wire.ts';

type ValueKind = 'text' | 'integer' | 'number' | 'truth value' | 'text or integer';

/** All fields that a report can have, in the order of the log service's columns. */
export const TrackField = enumeration('TrackField', {
  launchSource: { takes: 'text' },
  page: { takes: 'text' },
  previousPage: { takes: 'text' },
  /** The id of a banner, or the name of a greeting. */
  entry: { takes: 'text' },
  /** The place or form in which something happened. */
  scene: { takes: 'text' },
  sent: { takes: 'truth value' },
  control: { takes: 'text' },
  taps: { takes: 'text' },
  layout: { takes: 'text' },
  switchedTo: { takes: 'text' },
  durationMs: { takes: 'integer' },
  contentKind: { takes: 'text' },
  /** The id of a room, a post or a series; in reports on following, of a person. */
  contentId: { takes: 'text or integer' },
  /** What led there: a list, a tab, a sort order. */
  source: { takes: 'text' },
  /** The position in the list that it was opened from; 0 for the first. */
  position: { takes: 'integer' },
  messageKey: { takes: 'text' },
  outcome: { takes: 'text' },
  searchId: { takes: 'text' },
  resultKind: { takes: 'text' },
  resultCount: { takes: 'integer' },
  signInMethod: { takes: 'text' },
  newAccount: { takes: 'truth value' },
  /** The code of a refusal or the name of the error's type, never its message. */
  failure: { takes: 'text or integer' },
  episode: { takes: 'integer' },
  leaveReason: { takes: 'text' },
  /** In whole units of the currency. */
  payment: { takes: 'number' },
  currency: { takes: 'text' },
  coins: { takes: 'integer' },
  paymentMethod: { takes: 'text' },
  giftId: { takes: 'integer' },
  giftPrice: { takes: 'number' },
  giftCount: { takes: 'integer' },
  priceKind: { takes: 'text' },
  roomId: { takes: 'text or integer' },
  receiverCount: { takes: 'integer' },
  unlockKind: { takes: 'text' },
  /** In coins. */
  price: { takes: 'number' },
  calleeId: { takes: 'integer' },
  callFailure: { takes: 'text' },
  endReason: { takes: 'text' },
} as const satisfies Record<string, { takes: ValueKind }>);

export type TrackFieldName = keyof typeof fieldKeys;

export const contentKinds = ['live', 'replay', 'drama'] as const;
type ContentKindName = (typeof contentKinds)[number];

/** Controls in a room: the menu entry that clears the stage, and the prompt to follow and greet. */
const roomControls = ['hide_stage', 'prompt'] as const;

interface ValueTypes {
  text: string;
  integer: number;
  number: number;
  'truth value': boolean;
  'text or integer': string | number;
}

interface ChosenTexts {
  contentKind: ContentKindName;
  control: (typeof roomControls)[number];
}

type ValueOf<F extends TrackFieldName> = F extends keyof ChosenTexts
  ? ChosenTexts[F]
  : ValueTypes[(typeof TrackField)[F]['takes']];

/** Some of the fields with their values. A null value counts as missing. */
export type TrackFields<F extends TrackFieldName = TrackFieldName> = { [K in F]?: ValueOf<K> | null };

/** Fields that must all have a value. */
export type RequiredFields<F extends TrackFieldName> = { [K in F]: ValueOf<K> };

const accepts: Record<ValueKind, (value: unknown) => boolean> = {
  text: (value) => typeof value === 'string',
  integer: Number.isSafeInteger,
  number: Number.isFinite,
  'truth value': (value) => typeof value === 'boolean',
  'text or integer': (value) => typeof value === 'string' || Number.isSafeInteger(value),
};

export const entriesOf = (fields: TrackFields) =>
  Object.entries(fields) as [TrackFieldName, string | number | boolean | null | undefined][];

/**
 * Describes what is wrong with a set of fields: first the missing ones, then the first unknown one. Null when
 * it is valid.
 */
export function checkFieldSet(
  name: string,
  fields: TrackFields,
  required: readonly TrackFieldName[],
  allowed: readonly TrackFieldName[],
): string | null {
  const missing = required.filter((field) => fields[field] == null);
  if (missing.length > 0) return `${name}: without ${missing.map((field) => fieldKeys[field]).join(',')}`;
  for (const [field, value] of entriesOf(fields)) {
    if (!allowed.includes(field)) return `${name}: does not take ${fieldKeys[field] ?? field}`;
    const { takes } = TrackField[field];
    if (value != null && !accepts[takes](value)) {
      return `${fieldKeys[field]}: takes ${takes}, got ${typeof value}`;
    }
  }
  return null;
}

/** Checks the fields that accept only certain texts; null when they are valid. */
export function checkFieldValues(name: string, { contentKind, control }: TrackFields): string | null {
  if (contentKind != null && !contentKinds.includes(contentKind)) {
    return `${name}: no kind of content is called ${contentKind}`;
  }
  if (control != null && !roomControls.includes(control)) return `${name}: no control is called ${control}`;
  return null;
}
