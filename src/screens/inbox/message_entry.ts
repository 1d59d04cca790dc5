import {
  asTextOrNull,
  coerceToInt,
  decodeJsonMap,
  type JsonMap,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import { asSeconds } from '#data/chat/message_time.ts';
import { addressInText } from '#data/web_address.ts';
import { texts } from './texts.ts';
import { senderMessageWire as wire } from './wire.ts';

interface TextBody {
  readonly kind: 'text';
  readonly text: string;
}

/** A card that opens a page. */
export interface LinkBody {
  readonly kind: 'link';
  /** May be empty. */
  readonly title: string;
  readonly text: string;
  /** The call to action on the card. */
  readonly label: string;
  readonly link: string;
}

export interface PictureBody {
  readonly kind: 'picture';
  readonly url: string;
  /** In pixels; null when the service does not know it. */
  readonly width: number | null;
  readonly height: number | null;
}

export interface VideoBody {
  readonly kind: 'video';
  readonly url: string;
  readonly coverUrl: string | null;
}

export type MessageEntryBody = TextBody | LinkBody | PictureBody | VideoBody | { readonly kind: 'unknown' };

/** A message of a sender of notices. */
export interface MessageEntry {
  readonly id: number;
  /** Seconds since 1970. */
  readonly time: number | null;
  /** Shown when `time` is missing. */
  readonly timeText: string;
  readonly body: MessageEntryBody;
}

const VIDEO = 4;

/** Readers by the message's kind number. From `VIDEO` on, every kind is a video. */
const readers: Readonly<Record<number, (map: JsonMap) => MessageEntryBody>> = {
  1: readText,
  2: (map) => ({
    kind: 'link',
    title: textOf(map, wire.title),
    text: textOf(map, wire.text),
    label: textOf(map, wire.label) || texts.viewDetails,
    link: requiredText(map, wire.link),
  }),
  3: (map) => ({
    kind: 'picture',
    url: requiredText(map, wire.url),
    width: positiveIntOrNone(map[wire.width]),
    height: positiveIntOrNone(map[wire.height]),
  }),
  [VIDEO]: (map) => ({
    kind: 'video',
    url: requiredText(map, wire.url),
    coverUrl: asTextOrNull(map[wire.coverUrl]),
  }),
};

export function readMessageEntry(value: unknown): MessageEntry {
  const map = decodeJsonMap(value);
  const kind = coerceToInt(map[wire.kind]) ?? 0;
  return {
    id: requiredInt(map, wire.id),
    time: asSeconds(coerceToInt(map[wire.time])),
    timeText: textOf(map, wire.timeText),
    body: readers[Math.min(kind, VIDEO)]?.(map) ?? { kind: 'unknown' },
  };
}

/** A text that contains an address becomes a card that opens it. */
function readText(map: JsonMap): MessageEntryBody {
  const text = requiredText(map, wire.text);
  const [link] = addressInText.exec(text) ?? [];
  if (!link) return { kind: 'text', text };
  return { kind: 'link', title: '', text: text.replace(link, '').trim(), label: texts.viewDetails, link };
}

const textOf = (map: JsonMap, key: string) => asTextOrNull(map[key]) ?? '';

function positiveIntOrNone(value: unknown): number | null {
  const number = coerceToInt(value);
  return number !== null && number > 0 ? number : null;
}
