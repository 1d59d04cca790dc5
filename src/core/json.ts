/** A decoded JSON object whose members have not been checked yet. */
export type JsonMap = Readonly<Record<string, unknown>>;

/** A member is missing or has the wrong type; the message names it. */
export class JsonReadError extends Error {
  override readonly name = 'JsonReadError';
}

const isMap = (value: unknown): value is JsonMap =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  (Object.getPrototypeOf(value) === Object.prototype || Object.getPrototypeOf(value) === null);

/**
 * Turns any JSON source into a map: a map is returned as it is, a text is decoded, and anything else gives an
 * empty map.
 */
export function decodeJsonMap(value: unknown): JsonMap {
  if (isMap(value)) return value;
  if (value instanceof Map) {
    return [...value.keys()].every((key) => typeof key === 'string') ? Object.fromEntries(value) : {};
  }
  if (typeof value !== 'string') return {};
  try {
    const decoded: unknown = JSON.parse(value);
    return isMap(decoded) ? decoded : {};
  } catch {
    return {};
  }
}

/** Accepts only whole numbers that a double holds exactly; a larger one would have been rounded. */
export function asIntOrNull(value: unknown): number | null {
  return Number.isSafeInteger(value) ? (value as number) : null;
}

export function asTextOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

/** Also accepts 3.0 and a text that holds a whole number. */
export function coerceToInt(value: unknown): number | null {
  if (typeof value !== 'string') return asIntOrNull(value);
  const digits = value.trim();
  if (!/^[+-]?(0[xX][0-9a-fA-F]+|\d+)$/.test(digits)) return null;
  const negative = digits.startsWith('-');
  const number = Number(digits.replace(/^[+-]/, ''));
  return asIntOrNull(negative ? 0 - number : number);
}

/** Accepts texts; prints numbers and truth values. */
export function coerceToText(value: unknown): string | null {
  if (typeof value === 'string') return value;
  if (typeof value === 'number' || typeof value === 'boolean') return String(value);
  return null;
}

/** Accepts 1, "1", "True" and the like, as some services write them. */
export function coerceToBool(value: unknown): boolean | null {
  const said = typeof value === 'string' ? value.trim().toLowerCase() : value;
  if (said === true || said === 1 || said === '1' || said === 'true') return true;
  if (said === false || said === 0 || said === '0' || said === 'false') return false;
  return null;
}

export function maxWithOptional(first: number | null | undefined, second: number): number {
  return first != null && first >= second ? first : second;
}

let onUnreadable: (error: unknown) => void = () => {};

/** Sets the function that receives the errors of unreadable list elements. */
export function reportUnreadableTo(report: (error: unknown) => void): void {
  onUnreadable = report;
}

/** Reads each element. Leaves out and reports those that cannot be read; the rest stay in order. */
export function readJsonList<T>(value: unknown, readItem: (item: unknown) => T | null | undefined): T[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((item) => {
    try {
      const read = readItem(item);
      return read == null ? [] : [read];
    } catch (error) {
      onUnreadable(error);
      return [];
    }
  });
}

/** Treats a value that cannot be read as missing. */
export function readOrNull<T>(read: () => T): T | null {
  try {
    return read();
  } catch {
    return null;
  }
}

type Check<T> = { of: string; as: (value: unknown) => T | null };

const text: Check<string> = { of: 'a text', as: asTextOrNull };
const int: Check<number> = { of: 'a whole number', as: asIntOrNull };
const number: Check<number> = {
  of: 'a number',
  as: (value) => (Number.isFinite(value) ? (value as number) : null),
};
const bool: Check<boolean> = {
  of: 'a truth value',
  as: (value) => (typeof value === 'boolean' ? value : null),
};
const map: Check<JsonMap> = { of: 'a map', as: (value) => (isMap(value) ? value : null) };
const list: Check<readonly unknown[]> = {
  of: 'a list',
  as: (value) => (Array.isArray(value) ? value : null),
};

/** Services may write one value under several keys: the first key that has a value counts. */
const required =
  <T>(check: Check<T>) =>
  (from: JsonMap, ...keys: [string, ...string[]]): T => {
    const key = keys.find((one) => from[one] != null) ?? keys[0];
    const value = from[key];
    const read = check.as(value);
    if (read !== null) return read;
    throw new JsonReadError(`${key}: expected ${check.of}, got ${kindOf(value)}`);
  };

/** Missing and null give null; a value of the wrong type still throws. */
const optional =
  <T>(check: Check<T>) =>
  (from: JsonMap, ...keys: [string, ...string[]]): T | null =>
    keys.every((key) => from[key] == null) ? null : required(check)(from, ...keys);

export const requiredText = required(text);
export const requiredInt = required(int);
export const requiredNumber = required(number);
export const requiredBool = required(bool);
export const requiredMap = required(map);
export const requiredList = required(list);

export const optionalText = optional(text);
export const optionalInt = optional(int);
export const optionalBool = optional(bool);
export const optionalMap = optional(map);
export const optionalList = optional(list);

/** As `optionalText`, for texts that services also send empty: the first key with a text that is not counts. */
export function filledText(from: JsonMap, ...keys: [string, ...string[]]): string | null {
  const key = keys.find((one) => optionalText(from, one));
  return key === undefined ? null : optionalText(from, key);
}

export function requiredTexts(from: JsonMap, key: string): readonly string[] {
  return requiredList(from, key).map((item, at) =>
    required(text)({ [`${key}[${at}]`]: item }, `${key}[${at}]`),
  );
}

export const optionalTexts = (from: JsonMap, key: string): readonly string[] | null =>
  from[key] == null ? null : requiredTexts(from, key);

function kindOf(value: unknown): string {
  if (value == null) return 'nothing';
  if (Array.isArray(value)) return 'a list';
  if (Number.isInteger(value))
    return Number.isSafeInteger(value) ? 'a whole number' : 'a whole number too large';
  if (typeof value === 'number') return 'a number';
  return (
    { string: 'a text', boolean: 'a truth value', object: 'a map' }[typeof value as string] ??
    'something else'
  );
}
