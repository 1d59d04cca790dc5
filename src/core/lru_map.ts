/** A map of limited size that drops its least recently used entry. */
export class LruMap<K, V> {
  /**
   * A Map iterates in insertion order, so the first key is the least recently used one.
   */
  private readonly entries = new Map<K, V>();

  constructor(
    readonly limit: number,
    private readonly onForgotten?: (key: K, value: V) => void,
  ) {
    // Negated so that NaN is refused too, as NaN > 0 is false.
    if (!(limit > 0)) throw new RangeError(`a map for ${limit} entries`);
  }

  get size(): number {
    return this.entries.size;
  }

  has(key: K): boolean {
    return this.entries.has(key);
  }

  get(key: K): V | undefined {
    const value = this.entries.get(key);
    // A stored undefined counts as missing here and keeps its place.
    if (value === undefined) return undefined;
    this.entries.delete(key);
    this.entries.set(key, value);
    return value;
  }

  /** Reads an entry without marking it as used. */
  peek(key: K): V | undefined {
    return this.entries.get(key);
  }

  set(key: K, value: V): void {
    // Setting an existing key would leave it in its old place; deleting it first moves it to the
    // end.
    this.entries.delete(key);
    this.entries.set(key, value);
    if (this.entries.size <= this.limit) return;
    const [oldest] = this.entries;
    if (!oldest) return;
    this.entries.delete(oldest[0]);
    // Runs after the entry has gone; delete and clear do not call it.
    this.onForgotten?.(...oldest);
  }

  delete(key: K): boolean {
    return this.entries.delete(key);
  }

  clear(): void {
    this.entries.clear();
  }

  keys(): IterableIterator<K> {
    return this.entries.keys();
  }

  values(): IterableIterator<V> {
    return this.entries.values();
  }
}
