import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { parseIsoDate } from '#core/iso_date.ts';
import {
  asIntOrNull,
  asTextOrNull,
  decodeJsonMap,
  type JsonMap,
  requiredInt,
  requiredMap,
  requiredText,
} from '#core/json.ts';
import { readUserProfileFromMap, type UserProfile } from '../people/user_profile.ts';
import { inboxEntryWire as wire } from './wire.ts';

/** Where an inbox entry leads. */
export const InboxEntryKind = enumeration('InboxEntryKind', {
  /** The messages of one sender. */
  sender: { code: 0 },
  announcement: { code: 1 },
  help: { code: 3 },
  visitors: { code: 4 },
  orders: { code: 5 },
  rewards: { code: 7 },
  unknown: { code: -1 },
});
export type InboxEntryKind = MemberOf<typeof InboxEntryKind>;

/** The latest message of an inbox entry. */
export interface InboxEntryPreview {
  readonly kind: number;
  /** Empty when the kind already says everything. */
  readonly text: string;
  /** The person whom the message presents. */
  readonly profile: UserProfile | null;
}

/** A sender of notices, as the inbox lists it. */
export interface InboxEntry {
  readonly id: number;
  readonly kind: InboxEntryKind;
  readonly title: string;
  readonly iconUrl: string;
  /** Milliseconds since 1970. */
  readonly time: number | null;
  readonly preview: InboxEntryPreview | null;
  readonly unreadCount: number;
}

const PROFILE = 2;

export function readInboxEntry(value: unknown): InboxEntry {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id),
    kind: InboxEntryKind.withCode(map[wire.kind], InboxEntryKind.unknown),
    title: requiredText(map, wire.title),
    iconUrl: requiredText(map, wire.iconUrl),
    time: parseIsoDate(asTextOrNull(map[wire.time]) ?? '')?.getTime() ?? null,
    preview: readPreview(map[wire.latest]),
    unreadCount: Math.max(asIntOrNull(map[wire.unreadCount]) ?? 0, 0),
  };
}

function readPreview(value: unknown): InboxEntryPreview | null {
  try {
    const map = decodeJsonMap(value);
    const kind = requiredInt(map, wire.kind);
    const content = requiredMap(map, wire.content);
    const profile = kind === PROFILE ? readProfile(content) : null;
    const text = profile ? '' : asTextOrNull(content[wire.text]) || asTextOrNull(content[wire.title]);
    return { kind, text: text ?? '', profile };
  } catch {
    return null; // the entry can be opened without a preview
  }
}

function readProfile(content: JsonMap): UserProfile | null {
  try {
    return readUserProfileFromMap(content);
  } catch {
    return null;
  }
}
