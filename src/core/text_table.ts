/**
 * A table of fixed texts, read as `texts.send`. In the source it is just the object; a build turns
 * every text into numbers, so that none stands in the shipped files as written.
 */
export function textTable<const T extends Record<string, string>>(table: T): Readonly<T> {
  return table;
}

/** The build's form of `textTable`: each read makes the text anew, and none costs anything before. */
export function scrambledTable(table: Record<string, readonly number[]>): Record<string, string> {
  return new Proxy<Record<string, unknown>>(table, unscrambling) as Record<string, string>;
}

const unscrambling: ProxyHandler<Record<string, unknown>> = {
  get(table, name: string) {
    const numbers = table[name];
    return Array.isArray(numbers) ? unscrambleText(numbers) : numbers;
  },
};

/** One character per number, in order. */
export function unscrambleText(numbers: readonly number[]): string {
  let text = '';
  for (const number of numbers) text += String.fromCharCode(mirrored(number));
  return text;
}

export function scrambleText(text: string): number[] {
  return Array.from({ length: text.length }, (_, at) => mirrored(text.charCodeAt(at)));
}

/** Its own reverse. Latin letters become numbers of one or two digits, which keeps a build small. */
const mirrored = (code: number) => (code < 128 ? 126 - code : code);

/** Puts values into the places of a text: `fillText('还剩{count}个', { count: 3 })`. */
export function fillText(text: string, values: Record<string, string | number>): string {
  return text.replace(/\{(\w+)\}/g, (place, name: string) => String(values[name] ?? place));
}
