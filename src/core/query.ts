export type QueryValue = string | number | boolean | null | undefined;

/** A key and value as a form writes them: a space becomes a plus, half a character a replacement mark. */
export function encodeQueryComponent(text: string): string {
  return encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\ufffd')).replace(/%20/g, '+');
}

/** `key=value&…`; entries without a value are left out. */
export function encodeQuery(entries: Record<string, QueryValue>): string {
  return Object.entries(entries)
    .filter(([, value]) => value != null)
    .map(([key, value]) => `${encodeQueryComponent(key)}=${encodeQueryComponent(String(value))}`)
    .join('&');
}

/** The address with more in its query; an extra entry replaces one of the same key. */
export function withExtraQueryParameters(address: URL, extra: Record<string, QueryValue>): URL {
  const entries = Object.entries(extra).filter(([, value]) => value != null);
  if (entries.length === 0) return address;
  const merged = new URL(address);
  for (const [key, value] of entries) merged.searchParams.set(key, String(value));
  return merged;
}
