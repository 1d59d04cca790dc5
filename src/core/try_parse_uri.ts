/** The address that a text from outside holds, or null when it is none. */
export function tryParseUri(text: string | null | undefined): URL | null {
  try {
    return text ? new URL(text) : null;
  } catch {
    return null;
  }
}
