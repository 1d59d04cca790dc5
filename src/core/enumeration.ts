/** One member of an enumeration: its name, its index and its own values. */
export type Member<Names extends string = string, Extra = object> = Readonly<
  { name: Names; index: number; type: string } & Extra
>;

interface Enumeration<Names extends string, Extra> {
  readonly type: string;
  readonly members: readonly Member<Names, Extra>[];
  /** The member at an index, or the fallback. */
  at(index: number | null | undefined, fallback: Member<Names, Extra>): Member<Names, Extra>;
  at(index: number | null | undefined): Member<Names, Extra> | undefined;
  /** The first member with this code, or the fallback. */
  withCode(code: unknown, fallback: Member<Names, Extra>): Member<Names, Extra>;
  withCode(code: unknown): Member<Names, Extra> | undefined;
  /** The member with this name; throws for an unknown name. */
  named(name: string): Member<Names, Extra>;
}

/**
 * A closed set of named members, each with its place and its own values:
 *
 *     export const Gender = enumeration('Gender', { unknown: { code: 0 }, male: { code: 1 } });
 *     export type Gender = MemberOf<typeof Gender>;
 *     Gender.withCode(1, Gender.unknown) === Gender.male
 */
export function enumeration<const T extends Record<string, object>>(
  type: string,
  declared: T,
): { readonly [K in keyof T & string]: Member<K, T[K]> } & Enumeration<
  keyof T & string,
  T[keyof T & string]
> {
  type Any = Member<keyof T & string, T[keyof T & string]>;
  const members = Object.entries(declared).map(
    ([name, extra], index) => Object.freeze({ ...extra, name, index, type }) as unknown as Any,
  );
  const operations: Enumeration<keyof T & string, T[keyof T & string]> = {
    type,
    members,
    at: (index: number | null | undefined, fallback?: Any) => members[index ?? -1] ?? (fallback as Any),
    withCode: (code: unknown, fallback?: Any) =>
      members.find((member) => (member as { code?: unknown }).code === code) ?? (fallback as Any),
    named(name) {
      const found = members.find((member) => member.name === name);
      if (!found) throw new RangeError(`${type} has no member "${name}"`);
      return found;
    },
  };
  return Object.assign(
    Object.fromEntries(members.map((member) => [member.name, member])),
    operations,
  ) as never;
}

/** The type of an enumeration's members. */
export type MemberOf<E extends { members: readonly unknown[] }> = E['members'][number];

/** Sorts by index; members of different enumerations count as equal. */
export function compareByEnumIndex(a: Member, b: Member): number {
  return a.type === b.type ? a.index - b.index : 0;
}
