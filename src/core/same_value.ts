/** Deep equality for records, lists, maps and dates; `Object.is` for everything else. */
export function sameValue(a: unknown, b: unknown): boolean {
  // NaN equals itself here, while 0 and -0 differ.
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Object.getPrototypeOf(a) !== Object.getPrototypeOf(b)) return false;
  if (a instanceof Date) return a.getTime() === (b as Date).getTime();
  if (a instanceof Map) return sameEntries(a, b as Map<unknown, unknown>);
  // Instances of other classes end here: they are not the same object, and their entries may not
  // show their content.
  if (!Array.isArray(a) && Object.getPrototypeOf(a) !== Object.prototype) return false;
  return sameEntries(new Map(Object.entries(a)), new Map(Object.entries(b)));
}

function sameEntries(a: ReadonlyMap<unknown, unknown>, b: ReadonlyMap<unknown, unknown>): boolean {
  // `has` tells a missing key from one that holds undefined: `{ a: undefined }` and `{ b:
  // undefined }` have equal sizes.
  return a.size === b.size && [...a].every(([key, value]) => b.has(key) && sameValue(value, b.get(key)));
}
