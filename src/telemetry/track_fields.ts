import { enumeration } from '#core/enumeration.ts';
import { fieldKeys } from './wire.ts';

type ValueKind = 'text' | 'integer' | 'number' | 'truth value' | 'text or integer';

/** Everything that a report can say. The log service's columns are declared in the same order. */
export const TrackField = enumeration('TrackField', {
  launchSource: { takes: 'text' },
  page: { takes: 'text' },
  previousPage: { takes: 'text' },
  /** A banner's id, or the name that a greeting was for. */
  entry: { takes: 'text' },
  /** In which of its places or forms a thing happened. */
  scene: { takes: 'text' },
  sent: { takes: 'truth value' },
  control: { takes: 'text' },
  taps: { takes: 'text' },
  layout: { takes: 'text' },
  switchedTo: { takes: 'text' },
  durationMs: { takes: 'integer' },
  contentKind: { takes: 'text' },
  /** Of a room, a post or a series; of a person in a report on following. */
  contentId: { takes: 'text or integer' },
  /** What led there: a list, a tab, a sort order. */
  source: { takes: 'text' },
  /** In the list that it was opened from, 0 for the first. */
  position: { takes: 'integer' },
  messageKey: { takes: 'text' },
  outcome: { takes: 'text' },
  searchId: { takes: 'text' },
  resultKind: { takes: 'text' },
  resultCount: { takes: 'integer' },
  signInMethod: { takes: 'text' },
  newAccount: { takes: 'truth value' },
  /** A refusal's code, or the name of the error's type. Never its message. */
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

/** What was tapped in a room: the menu's entry that clears the stage, or the prompt to follow and greet. */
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

/** Some of the fields with their values; one without a value counts as left out. */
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

/** What is wrong with the fields, or null: first what is missing, then the first that does not belong. */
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

/** The same for the fields that take one of a few texts. */
export function checkFieldValues(name: string, { contentKind, control }: TrackFields): string | null {
  if (contentKind != null && !contentKinds.includes(contentKind)) {
    return `${name}: no kind of content is called ${contentKind}`;
  }
  if (control != null && !roomControls.includes(control)) return `${name}: no control is called ${control}`;
  return null;
}
