import { decodeJsonMap, type JsonMap } from '#core/json.ts';

const utf8 = new TextDecoder('utf-8', { fatal: true });

/** Decodes a published JSON object; null for anything else. */
export function decodeChannelPayload(data: Uint8Array): JsonMap | null {
  try {
    const message = decodeJsonMap(utf8.decode(data));
    return Object.keys(message).length > 0 ? message : null;
  } catch {
    return null;
  }
}
