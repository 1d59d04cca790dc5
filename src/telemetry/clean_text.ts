const MAX_TEXT_LENGTH = 1000;

function truncateLongText(text: string): string {
  return text.length <= MAX_TEXT_LENGTH ? text : text.slice(0, MAX_TEXT_LENGTH);
}

/** Removes the queries of addresses, which may contain tokens or typed texts. */
export function withoutQueries(text: string): string {
  return text.replace(/[?#][^\s"'<>]+/g, '');
}

/** Keys in hexadecimal digits. The address of each of the page's scripts contains one. */
const KEYS = /\b[\da-f]{32,}\b/g;

/** Shortens an error's text and removes keys, and quotations, which may contain messages or tokens. */
export function diagnosticText(text: string): string {
  return truncateLongText(withoutQueries(text.replace(/".*"/s, '"…"').replace(KEYS, '…')));
}

/** The type of an error. Reports on actions contain nothing else about it. */
export function errorName(error: unknown): string {
  return error instanceof Error ? error.name : typeof error;
}
