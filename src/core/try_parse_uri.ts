/** The value as a `URL`, if it is one or a text that holds one; otherwise null. */
export function tryParseUri(value: unknown): URL | null {
  if (typeof value !== 'string') return value instanceof URL ? value : null;
  return URL.canParse(value) ? new URL(value) : null;
}
