export type QueryValue = string | number | boolean | null | undefined;

/**
 * Encodes a key or value as HTML forms do: a space becomes a plus, half a surrogate pair the replacement
 * character.
 */
export function encodeQueryComponent(text: string): string {
  return encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\ufffd')).replace(/%20/g, '+');
}

/** Joins entries as `key=value&…`; leaves out those without a value. */
export function encodeQuery(entries: Record<string, QueryValue>): string {
  return Object.entries(entries)
    .filter(([, value]) => value != null)
    .map(([key, value]) => `${encodeQueryComponent(key)}=${encodeQueryComponent(String(value))}`)
    .join('&');
}

/** Adds entries to an address's query; an entry replaces one with the same key. */
export function withExtraQueryParameters(address: URL, extra: Record<string, QueryValue>): URL {
  const entries = Object.entries(extra).filter(([, value]) => value != null);
  if (entries.length === 0) return address;
  const merged = new URL(address);
  for (const [key, value] of entries) merged.searchParams.set(key, String(value));
  return merged;
}
