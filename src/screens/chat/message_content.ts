import { coerceToInt, coerceToText, type JsonMap } from '#core/json.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';

/** A text of a message's content; an empty one is none. */
export function payloadText(content: JsonMap, key: string): string | null {
  return coerceToText(content[key]) || null;
}

export function payloadInt(content: JsonMap, key: string): number | null {
  return coerceToInt(content[key]);
}

/** The address of a picture or video, when it is one of the web. */
export function webAddressOrNull(text: string | null): string | null {
  const address = tryParseUri(text);
  return address && /^https?:$/.test(address.protocol) && address.host ? address.href : null;
}
