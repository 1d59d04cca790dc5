/** The address that something from outside is, or holds as a text; null when there is none. */
export function tryParseUri(value: unknown): URL | null {
  if (typeof value !== 'string') return value instanceof URL ? value : null;
  return URL.canParse(value) ? new URL(value) : null;
}
