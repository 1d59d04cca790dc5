import { coerceToInt, coerceToText, type JsonMap } from '#core/json.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';

/** Reads a text of a message's content; null when it is missing or empty. */
export function payloadText(content: JsonMap, key: string): string | null {
  return coerceToText(content[key]) || null;
}

export function payloadInt(content: JsonMap, key: string): number | null {
  return coerceToInt(content[key]);
}

/** Returns the address of a picture or video if it is a web address, else null. */
export function webAddressOrNull(text: string | null): string | null {
  const address = tryParseUri(text);
  return address && /^https?:$/.test(address.protocol) && address.host ? address.href : null;
}
