const LONGEST_TEXT = 1000;

function truncateLongText(text: string): string {
  return text.length <= LONGEST_TEXT ? text : text.slice(0, LONGEST_TEXT);
}

/** What stands behind an address's path may be a token, or something that a person typed. */
export function withoutQueries(text: string): string {
  return text.replace(/[?#][^\s"'<>]+/g, '');
}

/** Errors quote what they could not read, which may be anything: a message, an answer with a token in it. */
export function diagnosticText(text: string): string {
  return truncateLongText(withoutQueries(text.replace(/".*"/s, '"…"')));
}

/** What kind of error it was: all that a report on an action tells of it. */
export function errorName(error: unknown): string {
  return error instanceof Error ? error.name : typeof error;
}
