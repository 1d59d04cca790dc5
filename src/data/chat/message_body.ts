import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { coerceToText, decodeJsonMap, type JsonMap } from '#core/json.ts';
import { textTable } from '#core/text_table.ts';
import { contentWire as wire } from './wire.ts';

/** What a message shows, by its kind number. */
export const MessageBodyKind = enumeration('MessageBodyKind', {
  text: { code: 0 },
  picture: { code: 1 },
  /** An invitation to call. */
  call: { code: 3 },
  video: { code: 4 },
  gift: { code: 5 },
  /** An invitation to a live room. */
  room: { code: 6 },
  coins: { code: 7 },
  greeting: { code: 8 },
  system: { code: 10 },
  activity: { code: 14 },
  /** A line between the messages, written on this device, for example for a gift given elsewhere. */
  notice: { code: -1000 },
  /** Stands for every number that this version does not know. */
  unsupported: { code: 2147483647 },
});
export type MessageBodyKind = MemberOf<typeof MessageBodyKind>;

export interface MessageBody {
  readonly kind: MessageBodyKind;
  readonly text: string;
  /** Read its values with `coerceToText` and `coerceToInt`: senders write them in different types. */
  readonly content: JsonMap;
}

const texts = textTable({ unsupported: '[暂不支持的消息]' });

/** Keys under which senders write the same value. The first one with a value is copied to the first key. */
const aliases: readonly (readonly [string, ...string[]])[] = [
  [wire.imageUrl, wire.url, wire.picture],
  [wire.title, wire.name],
  [wire.subtitle, wire.description],
];

/** Reads the content of a message: what to show and, for a card, where it leads. */
export function parseRouteLink(kindNumber: number, content: string): MessageBody {
  const kind = MessageBodyKind.withCode(kindNumber, MessageBodyKind.unsupported);
  if (kind === MessageBodyKind.text || kind === MessageBodyKind.system)
    return { kind, text: content, content: {} };
  if (kind === MessageBodyKind.unsupported) return { kind, text: texts.unsupported, content: {} };
  const map = decodeMessageContent(content);
  const plain = Object.keys(map).length === 0 ? content : '';
  return { kind, text: messageDisplayText(map) ?? (plain || texts.unsupported), content: map };
}

function decodeMessageContent(content: string): JsonMap {
  const map: Record<string, unknown> = { ...decodeJsonMap(content) };
  for (const names of aliases) {
    const value = names.map((name) => map[name]).find((one) => one != null && one !== '');
    if (value !== undefined) map[names[0]] = value;
  }
  return map;
}

function messageDisplayText(map: JsonMap): string | null {
  return coerceToText(map[wire.text]) || coerceToText(map[wire.title]) || null;
}
