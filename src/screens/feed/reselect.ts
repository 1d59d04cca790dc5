interface Listed {
  readonly id: string;
}

interface Selection<T> {
  readonly items: readonly T[];
  readonly index: number;
}

const clamp = (index: number, most: number) => Math.max(0, Math.min(index, most));

/**
 * Finds the selected item in a changed list. Of several items with its id, the identical object wins, then the
 * one nearest to `index`, its old place. If the item is gone, the selection stays at that place.
 */
export function reselect<T extends Listed>(items: readonly T[], kept: T | null, index: number): Selection<T> {
  if (!kept) return { items, index: clamp(index, items.length - 1) };
  const places = items.flatMap((item, at) => (item.id === kept.id ? [at] : []));
  const same = places.filter((at) => items[at] === kept);
  const [found] = (same.length > 0 ? same : places).sort((a, b) => Math.abs(a - index) - Math.abs(b - index));
  if (found !== undefined) return { items, index: found };
  const at = clamp(index, items.length);
  return { items: items.toSpliced(at, 0, kept), index: at };
}
