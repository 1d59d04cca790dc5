import { filledText, type JsonMap } from '#core/json.ts';

/** Characters that set the direction of all text after them, also of what others write beside the name. */
const directionMarks = /[\u202A-\u202E\u2066-\u2069]/g;

/** Reads a person's name, as it can stand within any text. */
export const optionalName = (map: JsonMap, ...keys: [string, ...string[]]): string | null =>
  filledText(map, ...keys)?.replace(directionMarks, '') ?? null;
