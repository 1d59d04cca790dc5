/*
 * Turns a notice into its time and a body whose `kind` tells which other members it has.
 * `readNoticeRecord` unpacks the nested maps and picks a reader by the type number. A reader that
 * misses a text it needs returns the shared `other` body instead of throwing, so one odd notice
 * does not stop its caller.
 */
import { parseIsoDate } from '#core/iso_date.ts';
import { asIntOrNull, asTextOrNull, decodeJsonMap, type JsonMap } from '#core/json.ts';
import { addressInText } from './web_address.ts';
import { noticeWire as wire } from './wire.ts';

export type NoticeBody =
  | { readonly kind: 'text'; readonly text: string }
  | {
      readonly kind: 'link';
      readonly text: string;
      readonly subText: string;
      /** Null where the notice does not name its link. */
      readonly linkLabel: string | null;
      readonly link: string;
    }
  /** Something that the person got or spent, perhaps in two units. */
  | {
      readonly kind: 'counted';
      readonly title: string;
      readonly countA: number | null;
      readonly countB: number | null;
    }
  | { readonly kind: 'titled'; readonly title: string; readonly detail: string | null }
  | { readonly kind: 'other' };

/** A notice to the signed-in person. */
export interface NoticeRecord {
  readonly timeText: string;
  readonly time: Date | null;
  readonly body: NoticeBody;
}

const other: NoticeBody = { kind: 'other' };

/** By the number that a notice carries. */
const readers: Readonly<Record<number, (body: JsonMap) => NoticeBody>> = {
  // A plain text may still end up as a link, because `readText` looks for an address in it.
  0: ({ [wire.content]: content }) => (typeof content === 'string' ? readText(content) : other),
  5: (body) => {
    const [text, link] = [asTextOrNull(body[wire.content]), asTextOrNull(body[wire.link])];
    // Only null counts as missing here; an empty text passes.
    if (text === null || link === null) return other;
    const linkLabel = asTextOrNull(body[wire.linkLabel]);
    return { kind: 'link', text, subText: asTextOrNull(body[wire.subText]) ?? '', linkLabel, link };
  },
  6: (body) => {
    const title = asTextOrNull(body[wire.itemName]);
    if (title === null) return other;
    const [countA, countB] = [positiveOrNull(body[wire.countA]), positiveOrNull(body[wire.countB])];
    return { kind: 'counted', title, countA, countB };
  },
  7: (body) => {
    const title = asTextOrNull(body[wire.title]);
    return title === null ? other : { kind: 'titled', title, detail: asTextOrNull(body[wire.itemName]) };
  },
};

/** Never fails: what cannot be read is a notice of another kind. */
export function readNoticeRecord(value: unknown): NoticeRecord {
  const map = decodeJsonMap(value);
  const timeText = asTextOrNull(map[wire.time]) ?? '';
  const payload = decodeJsonMap(map[wire.payload]);
  const body = decodeJsonMap(payload[wire.body]);
  // Without a time or with an empty body no reader runs, whatever the type. A type that gives no
  // integer becomes -1, which has no entry in `readers`, just like an unknown number such as 9.
  const read =
    timeText && Object.keys(body).length > 0 ? readers[asIntOrNull(payload[wire.type]) ?? -1] : null;
  return { timeText, time: parseIsoDate(timeText), body: read?.(body) ?? other };
}

function readText(content: string): NoticeBody {
  const [link] = addressInText.exec(content) ?? [];
  if (!link) return { kind: 'text', text: content };
  return { kind: 'link', text: content.replace(link, '').trim(), subText: '', linkLabel: null, link };
}

function positiveOrNull(value: unknown): number | null {
  const count = asIntOrNull(value);
  // Zero and negative counts become null, so a count of 3 and 0 is told as 3 and null.
  return count !== null && count >= 1 ? count : null;
}
