/**
 * A table of fixed texts, read as `texts.send`. In the source it is just the object; a build turns
 * every text into numbers, so that none stands in the shipped files as written.
 */
export function textTable<const T extends Record<string, string>>(table: T): Readonly<T> {
  return table;
}

/** The build's form of `textTable`: each read makes the text anew. */
export function scrambledTable(table: Record<string, readonly number[]>): Record<string, string> {
  const texts = {};
  for (const [name, numbers] of Object.entries(table)) {
    Object.defineProperty(texts, name, { enumerable: true, get: () => unscrambleText(numbers) });
  }
  return texts;
}

const MASK = 0x2b5;

/** One character per number, in order. */
export function unscrambleText(numbers: readonly number[]): string {
  let text = '';
  for (const number of numbers) text += String.fromCharCode(number ^ MASK);
  return text;
}

export function scrambleText(text: string): number[] {
  return Array.from({ length: text.length }, (_, at) => text.charCodeAt(at) ^ MASK);
}

/** Puts values into the places of a text: `fillText('还剩{count}个', { count: 3 })`. */
export function fillText(text: string, values: Record<string, string | number>): string {
  return text.replace(/\{(\w+)\}/g, (place, name: string) => String(values[name] ?? place));
}
