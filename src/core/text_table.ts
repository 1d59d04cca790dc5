/**
 * A table of fixed texts, read as `texts.send`. The source uses the plain object; a build stores each text as
 * numbers, so that none can be read in the shipped files.
 */
export function textTable<const T extends Record<string, string>>(table: T): Readonly<T> {
  return table;
}

/**
 * The form that a build gives a `textTable`. Restores a text each time it is read, so loading the table costs
 * nothing.
 */
export function scrambledTable(table: Record<string, readonly number[]>): Record<string, string> {
  return new Proxy<Record<string, unknown>>(table, unscrambling) as Record<string, string>;
}

const unscrambling: ProxyHandler<Record<string, unknown>> = {
  get(table, name: string) {
    const numbers = table[name];
    return Array.isArray(numbers) ? unscrambleText(numbers) : numbers;
  },
};

/** Restores a text from one number per character. */
export function unscrambleText(numbers: readonly number[]): string {
  let text = '';
  for (const number of numbers) text += String.fromCharCode(mirrored(number));
  return text;
}

export function scrambleText(text: string): number[] {
  return Array.from({ length: text.length }, (_, at) => mirrored(text.charCodeAt(at)));
}

/** Scrambles and restores a character code. Latin letters get one or two digits, which keeps a build small. */
const mirrored = (code: number) => (code < 128 ? 126 - code : code);

/** Replaces placeholders: `fillText('还剩{count}个', { count: 3 })`. */
export function fillText(text: string, values: Record<string, string | number>): string {
  return text.replace(/\{(\w+)\}/g, (place, name: string) => String(values[name] ?? place));
}
